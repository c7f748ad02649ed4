/*
 * Joins the list of waiting entries to the dialog that confirms a discard. Choosing an entry in
 * the list opens the dialog; confirming deletes the entry's local data, renews the cached phone
 * work, closes the dialog and then tells the parent. A failure along the way leaves the dialog
 * open with the parent's failureText.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import {
  answerOutbox,
  discardLocalCancelledExecution,
  offlineManualCreationCoordinator,
} from '../../../offline/offlineStores';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { renew } from '../../core/cacheKeys';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { LocalQueueEntry } from '../data/rows/routineRows';
import { DiscardLocalDataDialog } from './DiscardLocalDataDialog';
import { entryWords } from './entryWords';
import { FinalizedOnDeviceList } from './FinalizedOnDeviceList';

interface LocalQueueProps {
  identity: OfflineIdentity;
  rows: LocalQueueEntry[];
  words: PortalWords;
  showHeading?: boolean;
  /** What is said when an entry can't be given up. */
  failureText: string;
  onOpen: (id: string) => void;
  /**
   * Called after the dialog has been told to close, with the id of the discarded entry.
   */
  onDiscarded: (id: string) => void;
}

/** What waits on this phone to be sent, and the way to give up what the server refuses. */
export function LocalQueue({ identity, failureText, onDiscarded, ...list }: LocalQueueProps) {
  const cache = useQueryClient();
  // the entry stays in the dialog while that fades out
  const [chosen, setChosen] = useState<LocalQueueEntry | null>(null);
  // Kept apart from chosen, so closing the dialog doesn't empty its texts.
  const [isAsking, setIsAsking] = useState(false);
  const [isDiscarding, setIsDiscarding] = useState(false);
  const [error, setError] = useState('');
  // Null until an entry is first chosen; the dialog then gets empty labels while it is closed.
  const told = chosen && entryWords(chosen, list.words);

  function choose(entry: LocalQueueEntry) {
    // Clears the message of an earlier attempt, which may have concerned another entry.
    setError('');
    setChosen(entry);
    setIsAsking(true);
  }

  async function discard(entry: LocalQueueEntry) {
    setIsDiscarding(true);
    setError('');
    try {
      await discardEntry(identity, entry);
      // Awaited before the dialog closes, so the cache is renewed by the time the parent hears of
      // the discard. A rejection here is handled like one from the discard itself.
      await renew(cache, 'phoneWork');
      setIsAsking(false);
      onDiscarded(entry.id);
    } catch {
      // The cause isn't shown. The dialog stays open and chosen is kept, so confirming again
      // repeats the attempt for the same entry.
      setError(failureText);
    } finally {
      setIsDiscarding(false);
    }
  }

  return (
    <>
      <FinalizedOnDeviceList {...list} onDiscardLocal={choose} />
      <DiscardLocalDataDialog
        open={isAsking}
        words={list.words}
        executionLabel={told?.title ?? ''}
        formName={told?.form ?? ''}
        isOnlyHere={chosen?.isOnlyHere === true}
        pending={isDiscarding}
        error={error}
        onClose={() => setIsAsking(false)}
        onConfirm={() => chosen && discard(chosen)}
      />
    </>
  );
}

/**
 * Each road has its own store to clear: 'server' goes to the answer outbox and 'created' to the
 * coordinator of manually created executions. Any other value is handled as a locally kept
 * cancelled execution, so a new road needs its own case here.
 */
function discardEntry(identity: OfflineIdentity, { id, road }: LocalQueueEntry): Promise<unknown> {
  switch (road) {
    case 'server':
      return answerOutbox.discardUnsent(identity, id);
    case 'created':
      return offlineManualCreationCoordinator.discardRefusedExecution(identity, id);
    default:
      return discardLocalCancelledExecution(identity, id);
  }
}
