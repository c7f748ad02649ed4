/*
 * Lets the user free a place under the Portal's session limit and finish signing in with one
 * request. Each card ends a single session at once, while the button for all sessions first asks
 * in a nested ConfirmDialog. Both ways meet in `end`, which passes the recovery token and the
 * choice to `recoverSession` and then reports success or shows why it failed. The parent owns
 * `data` and decides when the dialog closes; the choice, the question and the error are kept here.
 */
import WarningAmberIcon from '@mui/icons-material/WarningAmber';
import {
  Alert,
  Avatar,
  Button,
  DialogActions,
  DialogContent,
  DialogContentText,
  Divider,
  Stack,
  Tooltip,
  Typography,
} from '@mui/material';
import { isCancel } from 'axios';
import { useId, useState } from 'react';
import type { SessionLimitDetails } from '../../../../client/records/account';
import { useBusyAction } from '../../saving/useBusyAction';
import { BaseDialog } from '../../widgets/dialogs/BaseDialog';
import { ConfirmDialog } from '../../widgets/dialogs/ConfirmDialog';
import { DialogTitleWithClose } from '../../widgets/dialogs/DialogTitleWithClose';
import { IconTitle } from '../../widgets/IconTitle';
import { OptionCard } from '../../widgets/lists/OptionCard';
import { type SessionRecovery, useAuth } from '../authContext';
import { DeviceIcon } from './DeviceIcon';
import { formatSessionTimestamp, relativeActivityTime } from './sessionDescription';
import { recoveryErrorMessage } from './sessionLimit';

/**
 * Derived from the server record, so the cards follow any change to the shape of its sessions.
 */
type OpenSession = SessionLimitDetails['sessoes'][number];

interface SessionLimitRecoveryDialogProps {
  open: boolean;
  data: SessionLimitDetails | null;
  /** Called if the user cancels. */
  onClose: () => void;
  /** Called once the user is signed in. */
  onSuccess: () => void;
}

/**
 * Stands in `chosen` where a session id would, so that the button for all sessions can show its
 * own progress. It isn't sent to the server: that request carries `encerrar_todas: true` instead
 * of a `session_id`.
 */
const ALL_SESSIONS = 'todas';

/**
 * Shown if a sign-in would exceed the Portal's session limit: the user ends one or all other sessions and is signed in.
 */
export function SessionLimitRecoveryDialog({
  open,
  data,
  onClose,
  onSuccess,
}: SessionLimitRecoveryDialogProps) {
  const { recoverSession } = useAuth();
  const { busy, run } = useBusyAction();
  /** Id of the session to end, or ALL_SESSIONS. */
  const [chosen, setChosen] = useState('');
  // Opens the nested question. Nothing is sent until the user confirms there.
  const [isConfirmingAll, setConfirmingAll] = useState(false);
  const [error, setError] = useState('');

  // Must stay below the hooks: React needs the same hooks in the same order on each render, and
  // `data` may change between null and a value. Without data nothing is rendered, even if `open`
  // is true.
  if (!data) return null;
  const { recovery_token, portal, limite, sessoes } = data;

  // Remembers the choice before the request starts, so the right button shows progress, closes the
  // question and removes the message of an earlier attempt. `sessionId` only serves the display;
  // what the server is asked to end is in `recovery`.
  function end(sessionId: string, recovery: SessionRecovery) {
    setChosen(sessionId);
    setConfirmingAll(false);
    setError('');
    // A failure other than a cancelled request leaves the dialog open with its message, so the
    // user can choose again. For example, status 429 shows the text about too many attempts and
    // the cards stay in place.
    run(async () => {
      try {
        await recoverSession(recovery);
        onSuccess();
      } catch (failure) {
        // another session was started meanwhile, so this sign-in is obsolete
        if (isCancel(failure)) onClose();
        else setError(recoveryErrorMessage(failure));
      }
    });
  }

  // While a request runs, the title gets no close handler and the buttons below are disabled, so a
  // second choice can't overlap the first. `chosen` keeps its value after a failure, which is why
  // each progress check also needs `busy`.
  return (
    <BaseDialog open={open} busy={busy} onClose={onClose} fullWidth maxWidth="sm">
      <DialogTitleWithClose onClose={busy ? undefined : onClose}>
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
              isEnding={busy && chosen === openSession.id}
              disabled={busy}
              onEnd={() => end(openSession.id, { recovery_token, session_id: openSession.id })}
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
          loading={busy && chosen === ALL_SESSIONS}
          disabled={busy}
          onClick={() => setConfirmingAll(true)}
        >
          Encerrar todas as minhas sessões neste Portal
        </Button>
        <Button disabled={busy} onClick={onClose}>
          Voltar ao login
        </Button>
      </DialogActions>

      <ConfirmDialog
        open={isConfirmingAll}
        title={
          <IconTitle icon={WarningAmberIcon} color="warning">
            Encerrar todas as outras sessões?
          </IconTitle>
        }
        message={
          <>
            Esta ação irá desconectar imediatamente todos os outros navegadores e dispositivos conectados no
            portal <strong>{portal.nome}</strong>. Você continuará apenas com este acesso atual.
          </>
        }
        confirmText="Confirmar e entrar"
        onCancel={() => setConfirmingAll(false)}
        onConfirm={() => end(ALL_SESSIONS, { recovery_token, encerrar_todas: true })}
      />
    </BaseDialog>
  );
}

interface OpenSessionCardProps {
  openSession: OpenSession;
  /**
   * True for the card whose session is being ended, whereas `disabled` applies to all cards. With
   * three sessions and the second one chosen, all three buttons are disabled but only the second
   * shows progress.
   */
  isEnding: boolean;
  disabled: boolean;
  onEnd: () => void;
}

function OpenSessionCard({ openSession, isEnding, disabled, onEnd }: OpenSessionCardProps) {
  // The button reads the same on each card, so `aria-describedby` points to the device name for
  // screen readers. The id must be unique per card, as several are on the page together.
  const deviceId = useId();
  const { dispositivo, ip_mascarado, last_activity_at, created_at } = openSession;
  return (
    <OptionCard
      icon={<DeviceIcon device={dispositivo} />}
      button={{
        size: 'small',
        loading: isEnding,
        disabled,
        onClick: onEnd,
        'aria-describedby': deviceId,
        children: 'Desconectar e entrar',
      }}
    >
      <Typography id={deviceId} component="div" variant="subtitle2" sx={{ overflowWrap: 'anywhere' }}>
        {dispositivo}
      </Typography>
      <Tooltip title={formatSessionTimestamp(last_activity_at)} describeChild>
        <Typography variant="body2" component="span" sx={{ display: 'table' }}>
          Última atividade: {relativeActivityTime(last_activity_at)}
        </Typography>
      </Tooltip>
      {ip_mascarado && <Typography variant="body2">IP: {ip_mascarado}</Typography>}
      <Typography variant="caption" color="textSecondary">
        Iniciada em {formatSessionTimestamp(created_at)}
      </Typography>
    </OptionCard>
  );
}
