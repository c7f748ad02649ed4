import { LongList } from '../../../../core/widgets/lists/LongList';
import type { RoutineMap } from '../../useRoutineMap';
import type { MapTarget } from '../../work/mapTargets';
import { TargetRow } from './TargetRow';

interface TargetListProps {
  view: RoutineMap;
  label: string;
  targets: MapTarget[];
  isFromCluster?: boolean;
}

export function TargetList({ view, label, targets, isFromCluster }: TargetListProps) {
  return (
    <LongList label={label} rows={targets} rowKey={({ id }) => id} rowHeight={58}>
      {(target) => <TargetRow view={view} target={target} isFromCluster={isFromCluster} />}
    </LongList>
  );
}
