/** By which the bars of a chart are measured; where nothing is counted they are all empty. */
export const largestOf = (rows: { total: number }[]): number =>
  Math.max(1, ...rows.map(({ total }) => total));
