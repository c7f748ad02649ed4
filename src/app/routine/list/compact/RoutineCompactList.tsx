/*
 * Shows the worker's executions on a phone as a row of status chips above either the cards of the
 * selected groups or the queue of finished executions waiting to be sent. The parent owns the
 * selection: chips only report taps, and `selectedStatuses` and `visibleGroups` come back as
 * props. The queue takes the place of the cards while its status is selected and it has entries.
 * The only state kept here is whether the queue's chip holds its space.
 */
import WarningIcon from '@mui/icons-material/WarningAmber';
import { Box, Chip, Typography } from '@mui/material';
import { Suspense, useState } from 'react';
import { type ListStatus, PENDING_SEND_STATUS } from '../../../../form/executionLists/executionFilters';
import { nonEmptyStatusGroups, type StatusGroup } from '../../../../form/executionLists/executionGroups';
import { phrase } from '../../../../text/words/agreement';
import { lazyComponent } from '../../../core/lazyLoading/lazyComponent';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { VirtualList } from '../../../core/widgets/lists/VirtualList';
import type { LocalQueueEntry, RoutineListRow } from '../../data/rows/routineRows';
import { isQueueEntryBlocked } from '../../sendQueue/queueEntries';
import { CompactExecutionCard } from './CompactExecutionCard';

/**
 * Loaded on demand, as the queue is drawn only when its chip is selected. Its `Suspense` has no
 * fallback, so the area stays blank until the code arrives.
 */
const FinalizedOnDeviceList = lazyComponent(
  () => import('../../sendQueue/FinalizedOnDeviceList'),
  'FinalizedOnDeviceList',
);

interface RoutineCompactListProps {
  /** All status groups, in the order of their chips. */
  groups: StatusGroup<RoutineListRow>[];
  /** The selected groups, whose rows are listed. */
  visibleGroups: StatusGroup<RoutineListRow>[];
  /** Ids of the rows that were on the screen when the worker left the list. */
  seen: ReadonlySet<string>;
  /**
   * Entries of the send queue, which are counted and listed apart from the status groups.
   */
  queueRows: LocalQueueEntry[];
  words: PortalWords;
  showAssignee: boolean;
  selectedStatuses: ListStatus[];
  onToggleStatus: (status: ListStatus) => void;
  onOpenItem: (row: RoutineListRow) => void;
  /**
   * Receives only an id, unlike `onOpenItem`, which receives the whole row.
   */
  onOpenQueueItem: (id: string) => void;
  onOpenQueue: () => void;
}

/** The worker's executions on a phone, one status at a time. */
export function RoutineCompactList(props: RoutineCompactListProps) {
  const { groups, visibleGroups, seen, queueRows, words, showAssignee, selectedStatuses } = props;
  const { onToggleStatus, onOpenItem, onOpenQueueItem, onOpenQueue } = props;
  // Taken from all groups, not the visible ones, so the chips of unselected statuses stay
  // available. It also picks the empty message: if no group has rows but the queue does, the text
  // points to the queue.
  const nonEmptyGroups = nonEmptyStatusGroups(groups);
  const hasQueue = queueRows.length > 0;
  // One blocked entry is enough to give the queue's chip its warning icon and color.
  const hasBlockedEntry = queueRows.some(isQueueEntryBlocked);
  // Both conditions matter: when the last entry leaves the queue while its status is still
  // selected, this turns false and the view falls back to the groups or the empty message.
  const isQueueShown = hasQueue && selectedStatuses.includes(PENDING_SEND_STATUS);
  // keeps the space of the queue's chip when the queue is empty, so that the list doesn't move under a tap
  const [reservesQueueChip, setReservesQueueChip] = useState(hasQueue);
  // Setting state during render makes React render again at once, before the children. The second
  // condition ends this after one pass. Nothing sets the flag back, so it lasts until the list
  // unmounts: if a queue of 2 is sent, the chip reads "Fila de envio 0" but is hidden and can't be
  // tapped, while its space remains. A list that never had a queue reserves nothing.
  if (hasQueue && !reservesQueueChip) setReservesQueueChip(true);
  return (
    <Box data-testid="routine-mobile-compact">
      {(nonEmptyGroups.length > 0 || reservesQueueChip) && (
        // wraps instead of scrolling, so that no status is overlooked
        <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1, mb: 1.5 }}>
          {nonEmptyGroups.map(({ status, title, color, phoneColor = color, items }) => {
            // Selected chips share the primary color, while the others show their group's
            // `phoneColor`, or its `color` if it has none. The count in the label is that of the
            // group's rows, so 3 rows give the title followed by 3.
            const isSelected = selectedStatuses.includes(status);
            return (
              <Chip
                key={status}
                data-testid={`routine-chip-${status}`}
                label={`${title} ${items.length}`}
                aria-pressed={isSelected}
                variant={isSelected ? 'filled' : 'outlined'}
                color={isSelected ? 'primary' : phoneColor}
                onClick={() => onToggleStatus(status)}
                sx={isSelected ? { fontWeight: 700 } : undefined}
              />
            );
          })}
          {reservesQueueChip && (
            <Chip
              data-testid="routine-chip-queue"
              icon={hasBlockedEntry ? <WarningIcon titleAccess="Envio bloqueado:" /> : undefined}
              label={`Fila de envio ${queueRows.length}`}
              color={hasBlockedEntry ? 'warning' : 'primary'}
              variant={isQueueShown ? 'filled' : 'outlined'}
              onClick={onOpenQueue}
              sx={hasQueue ? undefined : { visibility: 'hidden' }}
            />
          )}
        </Box>
      )}
      {isQueueShown ? (
        <Suspense>
          <FinalizedOnDeviceList
            rows={queueRows}
            words={words}
            showHeading={false}
            onOpen={onOpenQueueItem}
          />
        </Suspense>
      ) : (
        visibleGroups.map((group) => (
          <VirtualList
            key={group.status}
            label={group.title}
            rows={group.items}
            rowKey={(row) => row.id}
            rowHeight={112}
            seen={seen}
          >
            {(row) => (
              <CompactExecutionCard
                row={row}
                groupColor={group.color}
                words={words}
                showAssignee={showAssignee}
                onOpen={onOpenItem}
              />
            )}
          </VirtualList>
        ))
      )}
      {!isQueueShown && visibleGroups.length === 0 && (
        <Typography sx={{ textAlign: 'center', py: 4, color: 'text.secondary' }}>
          {nonEmptyGroups.length === 0 && hasQueue
            ? 'Consulte os itens finalizados na Fila de envio.'
            : `${phrase('Nenhuma', words.execution)} disponível para este filtro.`}
        </Typography>
      )}
    </Box>
  );
}
