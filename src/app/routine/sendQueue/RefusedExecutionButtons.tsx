/*
 * Offers a retry for a refused entry and, if it is completable, a way to continue it in the
 * server's form. Both buttons run through runAction, which opens the vault, supplies an abort
 * signal and turns a failure into text above the buttons. They share one cancellable work, so one
 * action runs at a time. Entries that can't be retried show nothing, and without a connection a
 * sentence replaces the buttons.
 */
import EditIcon from '@mui/icons-material/EditOutlined';
import RefreshIcon from '@mui/icons-material/Refresh';
import { Button, Typography } from '@mui/material';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { apiPath } from '../../../client/apiPath';
import { offlineManualCreationCoordinator } from '../../../offline/offlineStores';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { retryAllUploadsNow } from '../../../offline/waitingWork';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { withReturnTo } from '../../core/routes/addresses/internalPaths';
import { useCancellableWork } from '../../core/widgets/loading/useCancellableWork';
import type { RunnerRouteState } from '../../runner/route/ExecutionRunnerRoute';
import { formatFailure } from '../../runner/saving/formatFailure';
import { readWithOpenVault } from '../data/readWithOpenVault';
import type { LocalQueueEntry } from '../data/rows/routineRows';
import { useRoutineAccount } from '../data/useRoutineAccount';
import { isQueueEntryRetriable } from './queueEntries';
import { WaitingForUploadNotice } from './WaitingForUploadNotice';

/**
 * Includes the query string, so a change of filter or tab kept there counts as leaving the page.
 */
const getCurrentPath = () => window.location.pathname + window.location.search;

/** Buttons to send a refused execution again, or to complete it in the form. */
export function RefusedExecutionButtons({ entry }: { entry: LocalQueueEntry }) {
  const { identity } = useRoutineAccount();
  const navigate = useNavigate();
  const isOffline = useNetworkUnavailable();
  // Remembers which button was pressed, so that the spinner appears on that one while both are
  // disabled. It has no effect when nothing is running.
  const [action, setAction] = useState<'retry' | 'complete'>('retry');
  const cancellableWork = useCancellableWork();
  const [failure, setFailure] = useState('');
  // Has to stay below the hooks, which React needs to run in the same order on each render.
  if (!identity || !isQueueEntryRetriable(entry)) return null;
  if (isOffline)
    return <Typography variant="body2">O envio será tentado de novo quando houver conexão.</Typography>;

  async function runAction(
    kind: typeof action,
    work: (owner: OfflineIdentity, signal: AbortSignal) => Promise<unknown>,
  ) {
    // TypeScript doesn't carry the check above into a function declaration, so it is repeated to
    // give the work a non-null identity.
    if (!identity) return;
    setAction(kind);
    setFailure('');
    // The vault is opened inside the cancellable work, so waiting for it also counts as busy. The
    // catch keeps the click handler from ending in an unhandled rejection.
    await cancellableWork
      .runWork((signal) => readWithOpenVault(identity, 'unlock', () => work(identity, signal)))
      .catch((cause) => setFailure(formatFailure(cause)));
  }

  async function retry(owner: OfflineIdentity) {
    // Entries created on this phone have their files retried first. If that fails, the general
    // retry below isn't reached.
    if (entry.saveStrategy === 'created') await offlineManualCreationCoordinator.retryFiles(owner, entry.id);
    // Takes the owner and no entry id, so the button isn't limited to this entry.
    await retryAllUploadsNow(owner);
  }

  async function complete(owner: OfflineIdentity, signal: AbortSignal) {
    // Read before the wait, because it serves both as the address to return to and as the value to
    // compare with afterwards.
    const startPath = getCurrentPath();
    const id = await offlineManualCreationCoordinator.continueInServerForm(owner, entry.id, signal);
    // doesn't open the form if the worker has left this page meanwhile
    if (signal.aborted || getCurrentPath() !== startPath) return;
    const routeState: RunnerRouteState = { returnTo: startPath };
    // The form is opened under the id returned by the coordinator, not under entry.id. The return
    // path goes along twice, in the address and in the route state.
    void navigate(withReturnTo(apiPath`/execucoes/${id}/executar`, startPath), { state: routeState });
  }

  return (
    <>
      {failure && (
        <Typography variant="body2" color="error" role="alert" sx={{ flexBasis: '100%' }}>
          {failure}
        </Typography>
      )}
      <WaitingForUploadNotice cancellableWork={cancellableWork} />
      {entry.isCompletable && (
        <Button
          variant="contained"
          startIcon={<EditIcon />}
          loading={cancellableWork.isBusy && action === 'complete'}
          loadingPosition="start"
          disabled={cancellableWork.isBusy}
          onClick={() => runAction('complete', complete)}
        >
          Completar preenchimento
        </Button>
      )}
      <Button
        variant="outlined"
        startIcon={<RefreshIcon />}
        loading={cancellableWork.isBusy && action === 'retry'}
        loadingPosition="start"
        disabled={cancellableWork.isBusy}
        onClick={() => runAction('retry', retry)}
      >
        Tentar novamente
      </Button>
    </>
  );
}
