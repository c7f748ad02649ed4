/*
 * Renders a warning about the local copy of the lists, or nothing when the status reports no
 * obstacle. The status alone decides the message, the button label and the date.
 */
import { Alert, Button } from '@mui/material';
import type { RoutineOfflineStatus } from '../../../../offline/routine/routineCoordinator';
import { formatDateTimePtBr } from '../../../../text/time/deviceDateTime';
import { ignorePressesBelowMessage } from '../../../core/presses/unseenContent';

/**
 * Fallback for when an unlock is required but the status brings no message of its own.
 */
const NEEDS_UNLOCK =
  'Desbloqueio cancelado. Desbloqueie o aparelho para atualizar a cópia local de Minhas Pendências neste dispositivo.';

interface OutdatedOfflineListsBannerProps {
  status: RoutineOfflineStatus;
  onRetry: () => void;
}

/** Warns that the phone's copy of the lists is out of date, with a button to update it. */
export function OutdatedOfflineListsBanner({ status, onRetry }: OutdatedOfflineListsBannerProps) {
  // Message and button are chosen separately: with both an unlock required and a blocking message,
  // the text is that message while the button still offers to authorize the copy.
  const { unlockRequired, syncBlockedMessage, lastUpdatedAt } = status;
  if (!unlockRequired && !syncBlockedMessage) return null;
  // An empty result leaves the date out of the message.
  const copyDate = formatDateTimePtBr(lastUpdatedAt);
  return (
    <Alert
      ref={ignorePressesBelowMessage}
      severity="warning"
      data-testid="routine-offline-banner"
      sx={{ mb: 2 }}
      action={
        <Button color="inherit" size="small" onClick={onRetry}>
          {unlockRequired ? 'Autorizar cópia local' : 'Tentar novamente'}
        </Button>
      }
    >
      {syncBlockedMessage || NEEDS_UNLOCK}
      {copyDate && ` · Última cópia local preservada: ${copyDate}`}
    </Alert>
  );
}
