/*
 * Gives refused work a retry button and, for completable entries, a button that moves it to the
 * server's form. A press goes to act, which clears the last failure, runs the task with the vault
 * unlocked and shows the failure if it rejects. The same busy flag disables both buttons, so a
 * retry and a completion can't be started side by side. Nothing is shown without an identity or
 * for entries that aren't retriable.
 */
import EditIcon from '@mui/icons-material/EditOutlined';
import RefreshIcon from '@mui/icons-material/Refresh';
import { Button, Typography } from '@mui/material';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { apiPath } from '../../../client/apiPath';
import { offlineManualCreationCoordinator } from '../../../offline/offlineStores';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { retryAllNow } from '../../../offline/waitingWork';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { withReturnTo } from '../../core/routes/addresses/internalPaths';
import { useCancellableWork } from '../../core/widgets/loading/useCancellableWork';
import type { RunnerRouteState } from '../../runner/route/ExecutionRunnerRoute';
import { failureSentence } from '../../runner/saving/failureSentence';
import type { LocalQueueEntry } from '../data/rows/routineRows';
import { readUnlocked } from '../data/unlockRetry';
import { useRoutineAccount } from '../data/useRoutineAccount';
import { isRetriable } from './queueEntries';
import { SendingWait } from './SendingWait';

/**
 * The origin and the hash are left out, so moving within the page by hash doesn't count as leaving
 * it.
 */
const presentPath = () => window.location.pathname + window.location.search;

/** Buttons to send refused work again, or to complete it in the form. */
export function RefusedWorkActions({ entry }: { entry: LocalQueueEntry }) {
  const { identity } = useRoutineAccount();
  const navigate = useNavigate();
  const isOffline = useNetworkUnavailable();
  // The starting value is arbitrary in effect: it is read only together with isBusy, and act sets
  // it before the work starts.
  const [action, setAction] = useState<'retry' | 'complete'>('retry');
  const patience = useCancellableWork();
  const [failure, setFailure] = useState('');
  // Placed after the last hook; returning earlier would change the number of hooks between
  // renders.
  if (!identity || !isRetriable(entry)) return null;
  if (isOffline)
    return <Typography variant="body2">O envio será tentado de novo quando houver conexão.</Typography>;

  // The task receives the identity and the signal as arguments, so retry can ignore the signal
  // while complete passes it on.
  async function act(
    kind: typeof action,
    work: (owner: OfflineIdentity, signal: AbortSignal) => Promise<unknown>,
  ) {
    // Narrows identity again for the closure below, as the early return of the component doesn't
    // do so inside a function declaration.
    if (!identity) return;
    setAction(kind);
    // Removes the old message at once, so it isn't shown beside the spinner of a new attempt.
    setFailure('');
    await patience
      .runWork((signal) => readUnlocked(identity, 'unlock', () => work(identity, signal)))
      .catch((cause) => setFailure(failureSentence(cause)));
  }

  async function retry(owner: OfflineIdentity) {
    // The order matters: the files of a 'created' entry are retried before the general retry
    // starts, and a rejection ends the action there.
    if (entry.saveStrategy === 'created') await offlineManualCreationCoordinator.retryFiles(owner, entry.id);
    await retryAllNow(owner);
  }

  async function complete(owner: OfflineIdentity, signal: AbortSignal) {
    const here = presentPath();
    // May take long enough for the worker to cancel or move on, hence the check of both the signal
    // and the path after it.
    const id = await offlineManualCreationCoordinator.continueInServerForm(owner, entry.id, signal);
    // doesn't open the form if the worker has left this page meanwhile
    if (signal.aborted || presentPath() !== here) return;
    const visit: RunnerRouteState = { returnTo: here };
    // The result of navigate isn't awaited, so the work counts as finished once the navigation has
    // been started.
    void navigate(withReturnTo(apiPath`/execucoes/${id}/executar`, here), { state: visit });
  }

  return (
    <>
      {failure && (
        <Typography variant="body2" color="error" role="alert" sx={{ flexBasis: '100%' }}>
          {failure}
        </Typography>
      )}
      <SendingWait patience={patience} />
      {entry.isCompletable && (
        <Button
          variant="contained"
          startIcon={<EditIcon />}
          loading={patience.isBusy && action === 'complete'}
          loadingPosition="start"
          disabled={patience.isBusy}
          onClick={() => act('complete', complete)}
        >
          Completar preenchimento
        </Button>
      )}
      <Button
        variant="outlined"
        startIcon={<RefreshIcon />}
        loading={patience.isBusy && action === 'retry'}
        loadingPosition="start"
        disabled={patience.isBusy}
        onClick={() => act('retry', retry)}
      >
        Tentar novamente
      </Button>
    </>
  );
}
