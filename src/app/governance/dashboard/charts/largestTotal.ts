/** The scale for a chart's bars; at least 1, to avoid a division by zero. */
export const largestTotal = (rows: { total: number }[]): number =>
  Math.max(1, ...rows.map(({ total }) => total));
