/*
 * Passes targets to a `LongList` that renders a `TargetRow` for each, identified by the target's
 * id.
 */
import { LongList } from '../../../core/widgets/LongList';
import type { MapTarget } from '../mapTargets';
import type { RoutineMap } from '../useRoutineMap';
import { TargetRow } from './TargetRow';

interface TargetListProps {
  view: RoutineMap;
  label: string;
  targets: MapTarget[];
  /**
   * Handed on to the rows unchanged; it tells them that the list belongs to a cluster.
   */
  isFromCluster?: boolean;
}

export function TargetList({ view, label, targets, isFromCluster }: TargetListProps) {
  return (
    <LongList label={label} rows={targets} rowKey={({ id }) => id} rowHeight={58}>
      {(target) => <TargetRow view={view} target={target} isFromCluster={isFromCluster} />}
    </LongList>
  );
}
