/** What colours and words the map has for how far the work is. */
import type { RoutineMapItem, RoutineMapTab } from './mapItems';

interface MapStatus {
  status: string;
  color: string;
  label: string;
}

const STATUSES: Record<RoutineMapTab, MapStatus[]> = {
  execucoes: [
    { status: 'PENDENTE', color: '#ed6c02', label: 'Para iniciar' },
    { status: 'EM_ANDAMENTO', color: '#0288d1', label: 'Em andamento' },
    { status: 'CORRECAO_SOLICITADA', color: '#9c27b0', label: 'Correções solicitadas' },
  ],
  revisoes: [
    { status: 'PENDENTE', color: '#ed6c02', label: 'Para iniciar' },
    { status: 'EM_ANALISE', color: '#0288d1', label: 'Em análise' },
  ],
};

export const NEUTRAL_COLOR = '#757575';

export interface StatusSegment extends MapStatus {
  count: number;
  /** Of all items that were counted. */
  percentage: number;
}

/** One segment for each status that occurs, in the order of the work; other statuses are not counted. */
export function mapStatusSegments(items: readonly RoutineMapItem[], tab: RoutineMapTab): StatusSegment[] {
  const found = STATUSES[tab].flatMap((status) => {
    const own = items.filter((item) => item.status === status.status);
    const [first] = own;
    return first ? [{ ...status, label: first.status_label || status.label, count: own.length }] : [];
  });
  const total = found.reduce((sum, { count }) => sum + count, 0);
  return found.map((segment) => ({ ...segment, percentage: (segment.count / total) * 100 }));
}

/** A CSS background: the segments as parts of a disc, from twelve o'clock on. */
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
  // without an angle a conic gradient begins at twelve o'clock
  return `conic-gradient(${arcs.join(', ')})`;
}
