/*
 * Renders targets as rows of a `VirtualList`, for the general list, a cluster or one team member.
 */
import { VirtualList } from '../../../../core/widgets/lists/VirtualList';
import type { RoutineMapState } from '../../useRoutineMapState';
import type { MapTarget } from '../../work/mapTargets';
import { TargetRow } from './TargetRow';

interface TargetListProps {
  view: RoutineMapState;
  label: string;
  targets: MapTarget[];
  isFromCluster?: boolean;
}

/**
 * Rows are keyed by target id, so ids must be unique within `targets`.
 */
export function TargetList({ view, label, targets, isFromCluster }: TargetListProps) {
  return (
    <VirtualList label={label} rows={targets} rowKey={({ id }) => id} rowHeight={58}>
      {(target) => <TargetRow view={view} target={target} isFromCluster={isFromCluster} />}
    </VirtualList>
  );
}
