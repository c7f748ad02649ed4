/*
 * Connects the list of entries waiting on the device with the dialog that confirms giving one up.
 * A tap on discard puts the entry in `chosen`, which opens the dialog; confirming deletes the
 * local data, renews the cached execution lists, closes the dialog and tells the parent, in that
 * order. `isDiscarding` locks both choosing and confirming while this runs.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { discardLocalCancelledExecution } from '../../../offline/offlineStores';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { renewExecutionLists } from '../data/routineKeys';
import type { LocalQueueEntry } from '../data/routineRows';
import { shownNumber } from '../data/shownNumber';
import { DiscardLocalDataDialog } from '../sendQueue/DiscardLocalDataDialog';
import { FinalizedOnDeviceList } from '../sendQueue/FinalizedOnDeviceList';

interface DeviceQueueProps {
  identity: OfflineIdentity;
  rows: LocalQueueEntry[];
  executionSingular: string;
  onOpen: (id: string) => void;
  onDiscarded: () => void;
}

/** What waits on this device to be sent, below the open work, and the way to give up what the server refuses. */
export function DeviceQueue({ identity, rows, executionSingular, onOpen, onDiscarded }: DeviceQueueProps) {
  const cache = useQueryClient();
  const [chosen, setChosen] = useState<LocalQueueEntry | null>(null);
  const [isDiscarding, setIsDiscarding] = useState(false);
  const [error, setError] = useState('');
  // The work item's routine takes precedence over the entry's own execution. With no entry chosen
  // this is undefined, and the closed dialog gets an empty form name.
  const shown = chosen?.workItem?.routine ?? chosen?.execution;

  function choose(entry: LocalQueueEntry | null) {
    // Also covers the dialog's `onClose`, so it can't be dismissed, or pointed at another entry,
    // in the middle of a discard.
    if (isDiscarding) return;
    setError('');
    setChosen(entry);
  }

  async function discard() {
    if (!chosen || isDiscarding) return;
    setIsDiscarding(true);
    setError('');
    try {
      await discardLocalCancelledExecution(identity, chosen.id);
      await renewExecutionLists(cache);
      setChosen(null);
      onDiscarded();
    } catch {
      // `chosen` stays set, so the dialog remains open with this message and the worker can
      // confirm again.
      setError('Não foi possível descartar os dados locais agora. Os dados permanecem preservados.');
    } finally {
      setIsDiscarding(false);
    }
  }

  return (
    <>
      <FinalizedOnDeviceList
        rows={rows}
        executionSingular={executionSingular}
        onOpen={onOpen}
        onDiscardLocal={choose}
      />
      <DiscardLocalDataDialog
        open={chosen !== null}
        executionLabel={`${executionSingular} ${shownNumber(shown?.numero_execucao)}`}
        formName={shown?.formulario_nome ?? ''}
        pending={isDiscarding}
        error={error}
        onClose={() => choose(null)}
        onConfirm={discard}
      />
    </>
  );
}
