import { Box, Chip, Typography } from '@mui/material';
import { Suspense } from 'react';
import {
  type ListStatus,
  OVERDUE_STATUS,
  PENDING_SEND_STATUS,
} from '../../../../form/executionLists/executionFilters';
import {
  nonEmptyStatusGroups,
  type StatusColor,
  type StatusGroup,
} from '../../../../form/executionLists/executionGroups';
import { lazyComponent } from '../../../core/lazyComponent';
import { LongList } from '../../../core/widgets/LongList';
import type { LocalQueueEntry, RoutineListRow } from '../../data/routineRows';
import { noneOf } from '../routineWords';
import { CompactCard } from './CompactCard';

const FinalizedOnDeviceList = lazyComponent(
  () => import('../../sendQueue/FinalizedOnDeviceList'),
  'FinalizedOnDeviceList',
);

interface RoutineCompactListProps {
  /** All of them, in the order of their chips. */
  groups: StatusGroup<RoutineListRow>[];
  /** Those whose rows are listed. */
  visibleGroups: StatusGroup<RoutineListRow>[];
  /** The rows to which somebody returns. */
  seen: ReadonlySet<string>;
  queueRows: LocalQueueEntry[];
  executionSingular: string;
  showAssignee: boolean;
  selectedStatuses: ListStatus[];
  onToggleStatus: (status: ListStatus) => void;
  onOpenItem: (row: RoutineListRow) => void;
  onOpenQueueItem: (id: string) => void;
  onOpenQueue: () => void;
}

const CHIP_COLORS: Readonly<Partial<Record<ListStatus, StatusColor>>> = {
  PENDENTE: 'success',
  [OVERDUE_STATUS]: 'error',
};

/** The worker's executions on a phone, one status at a time. */
export function RoutineCompactList(props: RoutineCompactListProps) {
  const { groups, visibleGroups, seen, queueRows, executionSingular, showAssignee, selectedStatuses } = props;
  const { onToggleStatus, onOpenItem, onOpenQueueItem, onOpenQueue } = props;
  const filled = nonEmptyStatusGroups(groups);
  const hasQueue = queueRows.length > 0;
  const isQueueShown = hasQueue && selectedStatuses.includes(PENDING_SEND_STATUS);
  return (
    <Box data-testid="routine-mobile-compact">
      {(filled.length > 0 || hasQueue) && (
        <Box sx={CHIP_BAR}>
          {filled.map(({ status, title, color, items }) => {
            const isSelected = selectedStatuses.includes(status);
            return (
              <Chip
                key={status}
                data-testid={`routine-chip-${status}`}
                label={`${title} ${items.length}`}
                aria-pressed={isSelected}
                variant={isSelected ? 'filled' : 'outlined'}
                color={isSelected ? 'primary' : (CHIP_COLORS[status] ?? color)}
                onClick={() => onToggleStatus(status)}
                sx={isSelected ? { fontWeight: 700 } : undefined}
              />
            );
          })}
          {hasQueue && (
            <Chip
              data-testid="routine-chip-queue"
              label={`Fila de envio ${queueRows.length}`}
              color="primary"
              variant={isQueueShown ? 'filled' : 'outlined'}
              onClick={onOpenQueue}
            />
          )}
        </Box>
      )}
      {isQueueShown ? (
        <Suspense>
          <FinalizedOnDeviceList
            rows={queueRows}
            executionSingular={executionSingular}
            showHeading={false}
            onOpen={onOpenQueueItem}
          />
        </Suspense>
      ) : (
        visibleGroups.map((group) => (
          <LongList
            key={group.status}
            label={group.title}
            rows={group.items}
            rowKey={(row) => row.id}
            rowHeight={112}
            seen={seen}
          >
            {(row) => (
              <CompactCard
                row={row}
                groupColor={group.color}
                executionSingular={executionSingular}
                showAssignee={showAssignee}
                onOpen={onOpenItem}
              />
            )}
          </LongList>
        ))
      )}
      {!isQueueShown && visibleGroups.length === 0 && (
        <Typography sx={{ textAlign: 'center', py: 4, color: 'text.secondary' }}>
          {filled.length === 0 && hasQueue
            ? 'Consulte os itens finalizados na Fila de envio.'
            : `${noneOf(executionSingular)} disponível para este filtro.`}
        </Typography>
      )}
    </Box>
  );
}

const CHIP_BAR = {
  display: 'flex',
  gap: 1,
  mb: 1.5,
  // the ring around a focused chip needs the room
  p: 0.5,
  overflowX: 'auto',
  scrollbarWidth: 'none',
  '& > *': { flexShrink: 0 },
};
