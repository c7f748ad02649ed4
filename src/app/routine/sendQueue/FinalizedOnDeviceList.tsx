/*
 * Renders queue entries as cards in a virtual list under an optional heading with their count. It
 * holds no state: the rows come from the parent, and the callbacks go through to the cards
 * unchanged. With no rows it renders nothing at all, heading included.
 */
import CheckCircleIcon from '@mui/icons-material/CheckCircleOutlined';
import { Box, Chip, Typography } from '@mui/material';
import { countText } from '../../../text/numbers';
import { inflect } from '../../../text/words/agreement';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { VirtualList } from '../../core/widgets/lists/VirtualList';
import type { LocalQueueEntry } from '../data/rows/routineRows';
import { SendQueueCard } from './SendQueueCard';

interface FinalizedOnDeviceListProps {
  rows: LocalQueueEntry[];
  words: PortalWords;
  onOpen: (id: string) => void;
  /**
   * Without this callback the cards offer no discard button, even for entries that could be
   * discarded.
   */
  onDiscardLocal?: (entry: LocalQueueEntry) => void;
  showHeading?: boolean;
}

/** Lists the executions finished on this phone that wait to be sent. */
export function FinalizedOnDeviceList(props: FinalizedOnDeviceListProps) {
  // What isn't taken out here is spread onto each card, so a prop added to the interface reaches
  // SendQueueCard unless it is named in this line.
  const { rows, showHeading = true, ...card } = props;
  // Also names the section and the list for screen readers, so it is needed when the heading is
  // hidden.
  const title = `${inflect('Finalizadas', card.words.execution)} no aparelho`;
  if (rows.length === 0) return null;
  // The count chip has the role of an image so that its label, which says what is counted, is read
  // instead of the bare number.
  return (
    <Box component="section" aria-label={title} data-testid="routine-finalized-on-device">
      {showHeading && (
        <Box sx={{ display: 'flex', alignItems: 'center', gap: 1, mt: 3, mb: 1.5 }}>
          <CheckCircleIcon color="success" />
          <Typography component="h2" variant="h6">
            {title}
          </Typography>
          <Chip
            size="small"
            role="img"
            aria-label={`${countText(rows.length, 'execução', 'execuções')} na fila`}
            label={rows.length}
          />
        </Box>
      )}
      <VirtualList label={title} rows={rows} rowKey={({ id }) => id} rowHeight={96}>
        {(entry) => <SendQueueCard entry={entry} {...card} />}
      </VirtualList>
    </Box>
  );
}
