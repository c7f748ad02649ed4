/*
 * Draws one queue entry as a card: its texts and upload state in a pressable area, and below it a
 * row of actions if the entry can be retried or discarded. The state decides the look in one
 * place, getUploadStateColor, whose result colours both the border and the label. The icon follows
 * its own, slightly wider rule for what counts as stuck. The card changes nothing itself; viewing
 * and discarding go to the parent, and sending again is left to RefusedExecutionButtons.
 */
import CheckCircleIcon from '@mui/icons-material/CheckCircleOutlined';
import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import DeleteIcon from '@mui/icons-material/DeleteOutlined';
import VisibilityIcon from '@mui/icons-material/Visibility';
import WarningIcon from '@mui/icons-material/WarningAmber';
import {
  Box,
  Button,
  Card,
  CardActionArea,
  CardActions,
  CircularProgress,
  Divider,
  Typography,
} from '@mui/material';
import { localFirstQueueStateLabel } from '../../../form/localFirstState';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { LocalQueueEntry } from '../data/rows/routineRows';
import { buildQueueEntryTexts } from './buildQueueEntryTexts';
import { isQueueEntryBlocked, isQueueEntryDiscardable, isQueueEntryRetriable } from './queueEntries';
import { RefusedExecutionButtons } from './RefusedExecutionButtons';

interface SendQueueCardProps {
  entry: LocalQueueEntry;
  words: PortalWords;
  onOpen: (id: string) => void;
  /**
   * The button needs both this callback and a discardable entry.
   */
  onDiscardLocal?: (entry: LocalQueueEntry) => void;
}

export function SendQueueCard({ entry, words, onOpen, onDiscardLocal }: SendQueueCardProps) {
  const { id } = entry;
  const { title, form, target, reason } = buildQueueEntryTexts(entry, words);
  // The empty object stands in for null, so an entry that only waits has no colour and the card
  // keeps its default border.
  const { color } = getUploadStateColor(entry) ?? {};
  // The action row lies outside CardActionArea, which is itself a button: nested buttons would be
  // invalid HTML, and their clicks would also open the entry. RefusedExecutionButtons hides itself
  // for entries that aren't retriable, so a merely discardable entry shows the view button and,
  // given the callback, the discard button.
  return (
    <Card variant="outlined" sx={{ borderColor: color && `${color}.main` }}>
      <CardActionArea
        data-testid={`routine-finalized-${id}`}
        onClick={() => onOpen(id)}
        sx={{ display: 'flex', alignItems: 'center', gap: 1.5, p: 1.5 }}
      >
        <UploadStateIcon entry={entry} />
        <Box sx={{ flex: 1, minWidth: 0, overflowWrap: 'anywhere' }}>
          <Typography sx={{ fontWeight: 700 }}>{title}</Typography>
          <Typography variant="body2">{form}</Typography>
          <Typography variant="body2" color="textSecondary">
            {target && `${target} · `}
            <UploadStateLabel entry={entry} />
          </Typography>
          {reason && (
            <Typography variant="body2" sx={{ whiteSpace: 'pre-line' }}>
              {reason}
            </Typography>
          )}
        </Box>
        <ChevronRightIcon color="action" />
      </CardActionArea>
      {(isQueueEntryDiscardable(entry) || isQueueEntryRetriable(entry)) && (
        <>
          <Divider />
          <CardActions disableSpacing sx={{ flexWrap: 'wrap', justifyContent: 'flex-end', gap: 1 }}>
            <RefusedExecutionButtons entry={entry} />
            <Button
              variant="outlined"
              startIcon={<VisibilityIcon />}
              data-testid={`routine-view-local-${id}`}
              onClick={() => onOpen(id)}
            >
              Visualizar dados
            </Button>
            {onDiscardLocal && isQueueEntryDiscardable(entry) && (
              <Button
                variant="outlined"
                color="error"
                startIcon={<DeleteIcon />}
                data-testid={`routine-discard-local-${id}`}
                onClick={() => onDiscardLocal(entry)}
              >
                Descartar dados locais
              </Button>
            )}
          </CardActions>
        </>
      )}
    </Card>
  );
}

/**
 * Shared by the visible label and the spinner's accessible name, so both describe the state in the
 * same words.
 */
const getUploadStateLabel = ({ state, conflictCode }: LocalQueueEntry) =>
  localFirstQueueStateLabel(state, conflictCode);

/** Returns the colour for entries that are being sent or are blocked; null for entries that only wait. */
function getUploadStateColor(entry: LocalQueueEntry) {
  // Tested before the blocked states, so an entry that is being sent is shown as sending whatever
  // else applies to it.
  if (entry.state === 'SINCRONIZANDO') return { name: 'sending', color: 'info' } as const;
  if (!isQueueEntryBlocked(entry)) return null;
  const isCancelled = entry.conflictCode === 'LOCALFIRST_EXECUTION_CANCELLED';
  // The name goes into the label's test id and the colour into the theme palette. A blocked entry
  // with the cancelled code gives 'cancelled' and 'warning': its test id starts with
  // routine-queue-cancelled-label, and its border and text use warning.main. Other blocked entries
  // look the same and differ in the test id alone.
  return { name: isCancelled ? 'cancelled' : 'blocked', color: 'warning' } as const;
}

function UploadStateIcon({ entry }: { entry: LocalQueueEntry }) {
  // A spinner has no text of its own, so it needs the state as its label; the icons below are left
  // without one.
  if (entry.state === 'SINCRONIZANDO') {
    return (
      <CircularProgress
        size={24}
        color="info"
        aria-label={getUploadStateLabel(entry)}
        data-testid={`routine-queue-sending-indicator-${entry.id}`}
      />
    );
  }
  // ERRO_RECUPERAVEL gets the warning icon even when the entry isn't blocked. In that case
  // getUploadStateColor returns null, so the label and border stay uncoloured.
  const isStuck = isQueueEntryBlocked(entry) || entry.state === 'ERRO_RECUPERAVEL';
  return isStuck ? <WarningIcon color="warning" /> : <CheckCircleIcon color="success" />;
}

function UploadStateLabel({ entry }: { entry: LocalQueueEntry }) {
  const highlight = getUploadStateColor(entry);
  // Returns bare text, which takes the secondary colour of the surrounding line and has no test
  // id.
  if (!highlight) return getUploadStateLabel(entry);
  return (
    <Box
      component="span"
      data-testid={`routine-queue-${highlight.name}-label-${entry.id}`}
      sx={{ fontWeight: 700, color: `${highlight.color}.main` }}
    >
      {getUploadStateLabel(entry)}
    </Box>
  );
}
