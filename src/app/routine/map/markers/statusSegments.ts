import {
  EXECUTION_STATUSES,
  listOpenStatuses,
  REVIEW_STATUSES,
  type StatusColor,
} from '../../../../form/statuses';
import type { RoutineMapItem, RoutineMapTab } from '../work/mapItems';

/** Brighter than the theme's colours, to be seen among the colours of the map. */
const COLORS: Readonly<Partial<Record<StatusColor, string>>> = {
  warning: '#ed6c02',
  info: '#0288d1',
  secondary: '#9c27b0',
};

export const NEUTRAL_COLOR = '#757575';

const STATUSES = {
  execucoes: listOpenStatuses(EXECUTION_STATUSES),
  revisoes: listOpenStatuses(REVIEW_STATUSES),
} satisfies Record<RoutineMapTab, unknown>;

export interface StatusSegment {
  status: string;
  color: string;
  label: string;
  count: number;
  /** Percentage of all open executions or reviews. */
  percentage: number;
}

/** Returns a segment for each open status that occurs, in the order of the workflow. */
export function mapStatusSegments(items: readonly RoutineMapItem[], tab: RoutineMapTab): StatusSegment[] {
  const found = STATUSES[tab].flatMap(({ status, label, color }) => {
    const own = items.filter((item) => item.status === status);
    const [first] = own;
    if (!first) return [];
    const look = { color: COLORS[color] ?? NEUTRAL_COLOR, label: first.status_label || label };
    return [{ status, ...look, count: own.length }];
  });
  const total = found.reduce((sum, { count }) => sum + count, 0);
  return found.map((segment) => ({ ...segment, percentage: (segment.count / total) * 100 }));
}

/** Returns a CSS background: a pie chart of the segments. */
export function markerFill(segments: readonly StatusSegment[]): string {
  const [first, ...others] = segments;
  if (!first) return NEUTRAL_COLOR;
  if (others.length === 0) return first.color;
  let end = 0;
  const arcs = segments.map(({ color, percentage }) => {
    const start = end;
    end += percentage;
    return `${color} ${start.toFixed(2)}% ${end.toFixed(2)}%`;
  });
  return `conic-gradient(${arcs.join(', ')})`;
}
