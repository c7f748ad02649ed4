import EditIcon from '@mui/icons-material/EditOutlined';
import RefreshIcon from '@mui/icons-material/Refresh';
import { Button, Typography } from '@mui/material';
import { useEffect, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { offlineManualCreationCoordinator } from '../../../offline/offlineStores';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { sendWaitingWork } from '../../../offline/waitingWork';
import { useNetworkUnavailable } from '../../core/useNetworkUnavailable';
import type { RunnerRouteState } from '../../runner/route/ExecutionRunnerRoute';
import { failureSentence } from '../../runner/saving/failureSentence';
import { isRefusedCreation } from '../data/rows/createdEntry';
import type { LocalQueueEntry } from '../data/rows/routineRows';
import { readUnlocked } from '../data/unlockRetry';
import { useRoutineAccount } from '../data/useRoutineAccount';
import { isRetriable } from './queueEntries';

/** What the worker can do about work that the server refuses, without losing any of it. */
export function WaysOn({ entry }: { entry: LocalQueueEntry }) {
  const { identity } = useRoutineAccount();
  const { pathname, search } = useLocation();
  const navigate = useNavigate();
  const isOffline = useNetworkUnavailable();
  const [busy, setBusy] = useState<'retry' | 'complete' | null>(null);
  const [failure, setFailure] = useState('');
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  if (!identity || !isRetriable(entry)) return null;
  if (isOffline) return <Typography variant="body2">Será tentado novamente com a conexão.</Typography>;

  async function act(kind: 'retry' | 'complete', work: (owner: OfflineIdentity) => Promise<unknown>) {
    if (!identity) return;
    setBusy(kind);
    setFailure('');
    await readUnlocked(identity, 'unlock', () => work(identity)).catch((cause) =>
      setFailure(failureSentence(cause)),
    );
    setBusy(null);
  }

  async function retry(owner: OfflineIdentity) {
    if (isRefusedCreation(entry)) await offlineManualCreationCoordinator.retryFiles(owner, entry.id);
    await sendWaitingWork(owner);
  }

  async function complete(owner: OfflineIdentity) {
    const id = await offlineManualCreationCoordinator.completeOnServer(owner, entry.id);
    // whoever has turned to something else meanwhile finds it in the list
    if (!isShown.current) return;
    const returnTo = pathname + search;
    const state: RunnerRouteState = { returnTo };
    navigate(`/execucoes/${encodeURIComponent(id)}/executar?returnTo=${encodeURIComponent(returnTo)}`, {
      state,
    });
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
