/*
 * Shows the open sessions that fill a Portal's limit and ends one, or all after a confirmation, in
 * order to sign in. Both ways go through the same recover function, which sends the recovery token
 * from the given details to the auth context. One state value records what is being ended; it
 * locks the dialog and places the progress display on the right button. Success is reported to the
 * parent, while a failure stays in the dialog as a message, so the person can try again.
 */
import ComputerIcon from '@mui/icons-material/Computer';
import SmartphoneIcon from '@mui/icons-material/Smartphone';
import WarningAmberIcon from '@mui/icons-material/WarningAmber';
import {
  Alert,
  Avatar,
  Box,
  Button,
  Dialog,
  DialogActions,
  DialogContent,
  DialogContentText,
  DialogTitle,
  Divider,
  Paper,
  Stack,
  Tooltip,
  Typography,
} from '@mui/material';
import { useId, useState } from 'react';
import type { SessionLimitDetails } from '../../client/records/account';
import { type SessionRecovery, useAuth } from '../core/session/authContext';
import { DialogTitleWithClose } from '../core/widgets/DialogTitleWithClose';
import {
  formatSessionTimestamp,
  isMobileDeviceLabel,
  recoveryErrorMessage,
  relativeActivityTime,
} from './sessionLimit';

/**
 * Taken from the element type of the server's list, so it follows changes there without a second
 * definition.
 */
type OpenSession = SessionLimitDetails['sessoes'][number];

interface SessionLimitRecoveryDialogProps {
  open: boolean;
  /**
   * Null while there is no limit to resolve; nothing is rendered then, whatever the open flag
   * says.
   */
  data: SessionLimitDetails | null;
  /** The person gave up. */
  onClose: () => void;
  /** A session now exists. */
  onSuccess: () => void;
}

/**
 * Stands in for a session id in the state below, to mark that all sessions are being ended. It
 * isn't sent to the server: that request carries a flag instead.
 */
const ALL_SESSIONS = 'todas';

/** Lets somebody whose sessions fill the Portal's limit end one of them, or all, and signs them in with it. */
export function SessionLimitRecoveryDialog({
  open,
  data,
  onClose,
  onSuccess,
}: SessionLimitRecoveryDialogProps) {
  const { recoverSession } = useAuth();
  /** The id of the session that is being ended, or ALL_SESSIONS. */
  const [ending, setEnding] = useState<string | null>(null);
  // Only opens the confirmation. The request starts when that is confirmed, whereas ending a
  // single session starts directly from its card.
  const [isConfirmingAll, setConfirmingAll] = useState(false);
  const [error, setError] = useState('');
  const titleId = useId();

  // Has to stay below the hooks. The details can change between null and a value while the
  // component is mounted, and React needs the same hooks in each render.
  if (!data) return null;
  // The default applies when the limit is missing, and the text then speaks of 1 session in the
  // singular. A limit of 3 selects the plural.
  const { recovery_token, portal, limite = 1, sessoes } = data;
  // While true, the dialog can't be closed and no second recovery can be started from its buttons.
  const isBusy = ending !== null;

  // Runs one recovery from start to end. The first argument is only for display and decides which
  // button shows progress; the second is the request itself.
  async function recover(what: string, recovery: SessionRecovery) {
    if (isBusy) return;
    setEnding(what);
    // Closes the confirmation before the request starts, because the progress and a possible error
    // are shown in the dialog behind it.
    setConfirmingAll(false);
    setError('');
    try {
      await recoverSession(recovery);
      // Reached only after the session was recovered; a rejection skips it and leads to the
      // message below.
      onSuccess();
    } catch (failure) {
      setError(recoveryErrorMessage(failure));
    } finally {
      // Unlocks the dialog after a failure too. Otherwise its buttons would stay disabled and the
      // person could neither retry nor leave.
      setEnding(null);
    }
  }

  return (
    <Dialog
      open={open}
      onClose={isBusy ? undefined : onClose}
      fullWidth
      maxWidth="sm"
      aria-labelledby={titleId}
    >
      <DialogTitleWithClose id={titleId} onClose={onClose} disabled={isBusy}>
        <Stack direction="row" spacing={2} sx={{ alignItems: 'center' }}>
          <Avatar sx={{ bgcolor: 'warning.main' }}>
            <WarningAmberIcon />
          </Avatar>
          <span>
            Limite de sessões simultâneas
            <Typography component="span" variant="body2" color="textSecondary" sx={{ display: 'block' }}>
              {portal.nome || 'Portal'}
            </Typography>
          </span>
        </Stack>
      </DialogTitleWithClose>

      <DialogContent sx={{ mt: 2 }}>
        <DialogContentText>
          Sua conta já atingiu o limite de{' '}
          <strong>
            {limite} {limite === 1 ? 'sessão simultânea' : 'sessões simultâneas'}
          </strong>{' '}
          configurado para este Portal. Para continuar, encerre uma das suas sessões:
        </DialogContentText>
        {error && (
          <Alert severity="error" onClose={() => setError('')} sx={{ mt: 2 }}>
            {error}
          </Alert>
        )}
        <Stack component="ul" spacing={1.5} sx={{ maxHeight: 360, overflowY: 'auto', p: 0, mt: 2, mb: 0 }}>
          {sessoes.map((openSession) => (
            <OpenSessionCard
              key={openSession.id}
              openSession={openSession}
              isEnding={ending === openSession.id}
              disabled={isBusy}
              onEnd={() => recover(openSession.id, { recovery_token, session_id: openSession.id })}
            />
          ))}
        </Stack>
      </DialogContent>

      <Divider />
      <DialogActions
        disableSpacing
        sx={{
          flexDirection: { xs: 'column', sm: 'row' },
          justifyContent: 'space-between',
          gap: 1,
          px: 3,
          py: 2,
        }}
      >
        <Button
          variant="outlined"
          color="error"
          loading={ending === ALL_SESSIONS}
          disabled={isBusy}
          onClick={() => setConfirmingAll(true)}
        >
          Encerrar todas as minhas sessões neste Portal
        </Button>
        <Button disabled={isBusy} onClick={onClose}>
          Voltar ao login
        </Button>
      </DialogActions>

      <ConfirmEndingAll
        open={isConfirmingAll}
        portalName={portal.nome}
        onCancel={() => setConfirmingAll(false)}
        onConfirm={() => recover(ALL_SESSIONS, { recovery_token, encerrar_todas: true })}
      />
    </Dialog>
  );
}

interface OpenSessionCardProps {
  openSession: OpenSession;
  isEnding: boolean;
  /**
   * Set on all cards during any recovery, while the flag above singles out the card whose session
   * is being ended.
   */
  disabled: boolean;
  onEnd: () => void;
}

/**
 * Shows one open session with its device, last activity and start. The activity is given in
 * relative form, with the exact time in a tooltip, and the address line is left out if there is no
 * masked address.
 */
function OpenSessionCard({ openSession, isEnding, disabled, onEnd }: OpenSessionCardProps) {
  const { dispositivo, ip_mascarado } = openSession;
  // The time may arrive under either of two field names. The first one wins unless it is null or
  // undefined; the start time further down is chosen in the same way.
  const lastActivity = openSession.last_activity_at ?? openSession.ultima_atividade_em;
  const DeviceIcon = isMobileDeviceLabel(dispositivo) ? SmartphoneIcon : ComputerIcon;
  return (
    <Paper
      component="li"
      variant="outlined"
      sx={{
        display: 'flex',
        flexWrap: { xs: 'wrap', sm: 'nowrap' },
        alignItems: 'center',
        gap: 2,
        p: 2,
        listStyle: 'none',
      }}
    >
      <DeviceIcon color="action" />
      <Box sx={{ flex: 1, minWidth: 180 }}>
        <Typography variant="subtitle2" sx={{ overflowWrap: 'anywhere' }}>
          {dispositivo}
        </Typography>
        <Tooltip title={formatSessionTimestamp(lastActivity)}>
          <Typography variant="body2" component="span" sx={{ display: 'table' }}>
            Última atividade: {relativeActivityTime(lastActivity)}
          </Typography>
        </Tooltip>
        {ip_mascarado && <Typography variant="body2">IP: {ip_mascarado}</Typography>}
        <Typography variant="caption" color="textSecondary">
          Iniciada em {formatSessionTimestamp(openSession.created_at ?? openSession.criada_em)}
        </Typography>
      </Box>
      <Button
        variant="contained"
        size="small"
        loading={isEnding}
        disabled={disabled}
        onClick={onEnd}
        sx={{ width: { xs: '100%', sm: 'auto' }, flexShrink: 0 }}
      >
        Desconectar e entrar
      </Button>
    </Paper>
  );
}

interface ConfirmEndingAllProps {
  open: boolean;
  portalName: string;
  onCancel: () => void;
  onConfirm: () => void;
}

/**
 * Asks before all sessions are ended. The focus starts on the cancel button, so pressing Enter
 * right away ends nothing. It keeps no state: the parent closes it, either on cancel or at the
 * start of the recovery.
 */
function ConfirmEndingAll({ open, portalName, onCancel, onConfirm }: ConfirmEndingAllProps) {
  const titleId = useId();
  return (
    <Dialog open={open} onClose={onCancel} maxWidth="xs" aria-labelledby={titleId}>
      <DialogTitle id={titleId} sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
        <WarningAmberIcon color="warning" />
        Encerrar todas as outras sessões?
      </DialogTitle>
      <DialogContent>
        <DialogContentText>
          Esta ação irá desconectar imediatamente todos os outros navegadores e dispositivos conectados no
          portal <strong>{portalName}</strong>. Você continuará apenas com este acesso atual.
        </DialogContentText>
      </DialogContent>
      <DialogActions>
        <Button autoFocus onClick={onCancel}>
          Cancelar
        </Button>
        <Button variant="contained" color="error" onClick={onConfirm}>
          Confirmar e entrar
        </Button>
      </DialogActions>
    </Dialog>
  );
}
