/*
 * Shows which execution is open and offers to leave or cancel it, with one layout for the Android
 * app and one for the browser. Both layouts take their rules from the same two hooks, so they
 * agree on when leaving is possible and when cancelling is offered. Leaving goes straight to the
 * runner's pages, whereas cancelling is only passed on to the parent. In the browser a chip also
 * shows the status, which is worded differently for a finished copy on the phone.
 */
import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import CancelOutlinedIcon from '@mui/icons-material/CancelOutlined';
import { AppBar, Button, Chip, CircularProgress, IconButton, Toolbar, Typography } from '@mui/material';
import { localFirstStateColor } from '../../../form/localFirstState';
import { formatExecutionNumber } from '../../../text/executionNumbers';
import { StatusChip } from '../../core/widgets/chips/StatusChip';
import { PageHeader } from '../../core/widgets/PageHeader';
import { getPhoneCopySyncState, hasFillingEnded, isLocalFirst } from '../state/runnerFacts';
import { describeExecutionStatus } from './describeExecutionStatus';
import { useRunnerContext, useRunnerState } from './runnerContext';

interface HeaderProps {
  /**
   * Only asks for the cancellation: `ExecutionRunner` opens its dialog here, and nothing is
   * cancelled yet.
   */
  onCancel: () => void;
}

export function RunnerHeader(props: HeaderProps) {
  const { isInAndroidApp } = useRunnerContext().runner.deps;
  return isInAndroidApp ? <PhoneRunnerHeader {...props} /> : <BrowserRunnerHeader {...props} />;
}

/**
 * Whether the worker can leave. Running actions prevent it, except turning the page and actions that wait for the
 * connection.
 */
function useCanLeaveRunner(): boolean {
  // `isLeaving` outweighs the rest, so a second tap can't start leaving again. With the action
  // `finish` the worker has to stay, but may go as soon as that action waits for the connection.
  return useRunnerState(
    ({ action, awaitsConnection, isLeaving }) =>
      !isLeaving && (action === null || action === 'move' || awaitsConnection),
  );
}

/** Only executions that have started can be cancelled. */
function useCanCancelExecution(): boolean {
  const { rights } = useRunnerContext().runner.deps;
  // Decides whether the button exists at all. A running action doesn't remove it, but disables it
  // in the headers.
  return useRunnerState(
    (state) => rights.canCancel && !hasFillingEnded(state) && state.status === 'EM_ANDAMENTO',
  );
}

function PhoneRunnerHeader({ onCancel }: HeaderProps) {
  const { runner, words } = useRunnerContext();
  const { numero_execucao } = useRunnerState((state) => state.execution);
  const isLeaving = useRunnerState((state) => state.isLeaving);
  // Stricter than the rule for leaving: any action disables the cancel button, even `move` or one
  // that waits for the connection.
  const isActionRunning = useRunnerState((state) => state.action !== null);
  const canLeave = useCanLeaveRunner();
  const canCancel = useCanCancelExecution();
  return (
    <AppBar position="sticky" elevation={0} sx={{ pt: 'env(safe-area-inset-top)' }}>
      <Toolbar disableGutters sx={{ '&&': { minHeight: 52 }, px: 0.5 }}>
        <IconButton
          color="inherit"
          aria-label={`Voltar para ${words.Routine}`}
          disabled={!canLeave}
          loading={isLeaving}
          loadingIndicator={
            <CircularProgress size={20} aria-label="Salvando" sx={{ color: 'common.white' }} />
          }
          onClick={() => runner.pages.returnToPreviousScreen()}
        >
          <ArrowBackIcon />
        </IconButton>
        <Typography component="h1" variant="subtitle1" noWrap sx={{ flex: 1, fontWeight: 700 }}>
          {words.Execution} #{formatExecutionNumber(numero_execucao)}
        </Typography>
        {canCancel && (
          <IconButton
            color="inherit"
            aria-label={`Cancelar ${words.execution}`}
            disabled={isActionRunning || isLeaving}
            onClick={onCancel}
          >
            <CancelOutlinedIcon />
          </IconButton>
        )}
      </Toolbar>
    </AppBar>
  );
}

function BrowserRunnerHeader({ onCancel }: HeaderProps) {
  const { runner, words } = useRunnerContext();
  const { formulario_nome, numero_execucao, local_nome } = useRunnerState((state) => state.execution);
  const isActionRunning = useRunnerState((state) => state.action !== null);
  const isLeaving = useRunnerState((state) => state.isLeaving);
  const canLeave = useCanLeaveRunner();
  // Changes only the wording while leaving: a local-first execution says `Aguarde...`, any other
  // says `Salvando...`.
  const isPhoneCopy = useRunnerState(isLocalFirst);
  const canCancel = useCanCancelExecution();
  // Empty parts are dropped before joining, so an execution without a place shows just its number,
  // with no separator left over.
  const subtitle = [`ID ${formatExecutionNumber(numero_execucao)}`, local_nome].filter(Boolean).join(' · ');
  return (
    <PageHeader
      title={formulario_nome || words.Execution}
      subtitle={subtitle}
      actions={
        <>
          <ExecutionStatusChip />
          {canCancel && (
            <Button
              color="error"
              startIcon={<CancelOutlinedIcon />}
              disabled={isActionRunning}
              onClick={onCancel}
            >
              Cancelar {words.execution}
            </Button>
          )}
          <Button
            variant="outlined"
            startIcon={<ArrowBackIcon />}
            disabled={!canLeave}
            onClick={() => runner.pages.returnToPreviousScreen()}
          >
            {isLeaving ? (isPhoneCopy ? 'Aguarde...' : 'Salvando...') : 'Voltar'}
          </Button>
        </>
      }
    />
  );
}

function ExecutionStatusChip() {
  const localState = useRunnerState(getPhoneCopySyncState);
  // Both conditions are needed: a phone copy that is still being filled shows the ordinary status
  // chip, and so does an ended execution that isn't local-first.
  const isPhoneCopyDone = useRunnerState((state) => isLocalFirst(state) && hasFillingEnded(state));
  // Label and status are selected as separate texts, which compare equal while unchanged, even if
  // `describeExecutionStatus` builds a new object on each call.
  const label = useRunnerState((state) => describeExecutionStatus(state).label);
  const status = useRunnerState((state) => describeExecutionStatus(state).status);
  if (!isPhoneCopyDone) return <StatusChip value={status} />;
  return <Chip size="small" label={label} color={localFirstStateColor(localState)} />;
}
