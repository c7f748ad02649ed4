import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { waitingEvidence } from '../../../offline/evidence/evidenceQueue';
import {
  answerOutbox,
  discardLocalCancelledExecution,
  localFirstRunnerCoordinator,
  offlineManualCreationCoordinator,
} from '../../../offline/offlineStores';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { invalidateQueriesAfterChange } from '../../core/saving/invalidateQueriesAfterChange';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { useCancellableWork } from '../../core/widgets/loading/useCancellableWork';
import type { LocalQueueEntry } from '../data/rows/routineRows';
import { buildQueueEntryTexts } from './buildQueueEntryTexts';
import { DiscardLocalDataDialog } from './DiscardLocalDataDialog';
import { FinalizedOnDeviceList } from './FinalizedOnDeviceList';

interface SendQueueListProps {
  identity: OfflineIdentity;
  rows: LocalQueueEntry[];
  words: PortalWords;
  showHeading?: boolean;
  /** Shown if an entry can't be discarded. */
  failureText: string;
  onOpen: (id: string) => void;
  onDiscarded: (id: string) => void;
}

/** The send queue, with the dialog for discarding refused entries. */
export function SendQueueList({ identity, failureText, onDiscarded, ...list }: SendQueueListProps) {
  const cache = useQueryClient();
  // kept after the dialog closes, as the dialog still shows the entry while fading out
  const [chosen, setChosen] = useState<LocalQueueEntry | null>(null);
  const [isConfirming, setIsConfirming] = useState(false);
  const cancellableWork = useCancellableWork();
  const [error, setError] = useState('');
  const texts = chosen && buildQueueEntryTexts(chosen, list.words);

  function openDiscardDialog(entry: LocalQueueEntry) {
    setError('');
    setChosen(entry);
    setIsConfirming(true);
  }

  async function discard(entry: LocalQueueEntry) {
    setError('');
    try {
      await cancellableWork.runWork(async (signal) => {
        await discardQueueEntry(identity, entry, signal);
        await invalidateQueriesAfterChange(cache, 'phoneWork');
        onDiscarded(entry.id);
      });
      setIsConfirming(false);
    } catch {
      setError(failureText);
    }
  }

  return (
    <>
      <FinalizedOnDeviceList {...list} onDiscardLocal={openDiscardDialog} />
      <DiscardLocalDataDialog
        open={isConfirming}
        words={list.words}
        executionLabel={texts?.title ?? ''}
        formName={texts?.form ?? ''}
        isOnlyHere={chosen?.isOnlyHere === true}
        isOnlyFiles={chosen?.saveStrategy === 'server' && chosen.isStillOpen === true}
        cancellableWork={cancellableWork}
        error={error}
        onClose={() => setIsConfirming(false)}
        onConfirm={() => chosen && discard(chosen)}
      />
    </>
  );
}

/**
 * Discards the entry once running uploads have ended. If the worker stops waiting for that, `signal` is aborted and
 * nothing is discarded.
 */
async function discardQueueEntry(
  identity: OfflineIdentity,
  { id, saveStrategy, isStillOpen }: LocalQueueEntry,
  signal: AbortSignal,
) {
  switch (saveStrategy) {
    case 'server':
      await waitingEvidence.discardEvidence(id);
      // keeps refused answers of an open execution, as the worker can correct them in its form
      if (!isStillOpen) await answerOutbox.discardUnsentAnswers(identity, id);
      break;
    case 'created':
      await offlineManualCreationCoordinator.discardRefusedExecution(identity, id, signal);
      break;
    default:
      await localFirstRunnerCoordinator.queue.waitForCurrentSync(identity);
      signal.throwIfAborted();
      await discardLocalCancelledExecution(identity, id);
  }
}
