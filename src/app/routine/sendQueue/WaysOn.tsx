/*
 * Offers a retry for a refused entry and, if the entry is completable, a way to finish filling it
 * in. Both buttons go through `act`, which marks one action as busy, runs it for the current
 * identity and turns a rejection into a sentence above the buttons. Without an identity or for an
 * entry that can't be retried nothing is shown, and offline a text replaces the buttons.
 */
import EditIcon from '@mui/icons-material/EditOutlined';
import RefreshIcon from '@mui/icons-material/Refresh';
import { Button, Typography } from '@mui/material';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { apiPath } from '../../../client/apiPath';
import { offlineManualCreationCoordinator } from '../../../offline/offlineStores';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { sendWaitingWork } from '../../../offline/waitingWork';
import { withReturnTo } from '../../core/routes/addresses/internalPaths';
import { useNetworkUnavailable } from '../../core/useNetworkUnavailable';
import type { RunnerRouteState } from '../../runner/route/ExecutionRunnerRoute';
import { failureSentence } from '../../runner/saving/failureSentence';
import type { LocalQueueEntry } from '../data/rows/routineRows';
import { readUnlocked } from '../data/unlockRetry';
import { useRoutineAccount } from '../data/useRoutineAccount';
import { isRetriable } from './queueEntries';

/**
 * Includes the query, so moving to the same path with other parameters counts as a different
 * place.
 */
const presentPath = () => window.location.pathname + window.location.search;

/** What the worker can do about work that the server refuses, without losing any of it. */
export function WaysOn({ entry }: { entry: LocalQueueEntry }) {
  const { identity } = useRoutineAccount();
  const navigate = useNavigate();
  const isOffline = useNetworkUnavailable();
  // Names the running action: its button shows the spinner, while any value other than null
  // disables both.
  const [busy, setBusy] = useState<'retry' | 'complete' | null>(null);
  const [failure, setFailure] = useState('');
  // Must stay below the hooks, as React needs the same hooks to run on each render.
  if (!identity || !isRetriable(entry)) return null;
  if (isOffline)
    return <Typography variant="body2">O envio será tentado de novo quando houver conexão.</Typography>;

  async function act(kind: 'retry' | 'complete', work: (owner: OfflineIdentity) => Promise<unknown>) {
    // Repeats the check above because TypeScript doesn't carry that narrowing into a hoisted
    // function.
    if (!identity) return;
    setBusy(kind);
    setFailure('');
    // The rejection is handled here, so the line that clears `busy` still runs after a failure.
    await readUnlocked(identity, 'unlock', () => work(identity)).catch((cause) =>
      setFailure(failureSentence(cause)),
    );
    setBusy(null);
  }

  async function retry(owner: OfflineIdentity) {
    // Comes first, so if it rejects, `sendWaitingWork` isn't called and the sentence is shown.
    if (entry.road === 'created') await offlineManualCreationCoordinator.retryFiles(owner, entry.id);
    await sendWaitingWork(owner);
  }

  async function complete(owner: OfflineIdentity) {
    // Read before the await, to be compared with the address once the server has answered.
    const here = presentPath();
    // The runner is opened with the id returned here, not with `entry.id`.
    const id = await offlineManualCreationCoordinator.completeOnServer(owner, entry.id);
    // whoever has turned to something else meanwhile finds it in the list
    if (presentPath() !== here) return;
    const visit: RunnerRouteState = { returnTo: here };
    void navigate(withReturnTo(apiPath`/execucoes/${id}/executar`, here), { state: visit });
  }

  return (
    <>
      {failure && (
        <Typography variant="body2" color="error" role="alert" sx={{ flexBasis: '100%' }}>
          {failure}
        </Typography>
      )}
      {entry.isCompletable && (
        <Button
          variant="contained"
          startIcon={<EditIcon />}
          loading={busy === 'complete'}
          loadingPosition="start"
          disabled={busy !== null}
          onClick={() => act('complete', complete)}
        >
          Completar preenchimento
        </Button>
      )}
      <Button
        variant="outlined"
        startIcon={<RefreshIcon />}
        loading={busy === 'retry'}
        loadingPosition="start"
        disabled={busy !== null}
        onClick={() => act('retry', retry)}
      >
        Tentar novamente
      </Button>
    </>
  );
}
