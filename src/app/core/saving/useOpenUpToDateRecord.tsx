import { Button } from '@mui/material';
import { useEffect, useRef } from 'react';
import { rejectIfSessionReplaced } from '../../../client/session/requestSession';
import { ProgressDialog } from '../widgets/dialogs/ProgressDialog';
import { useCancellableWork, useIsTakingLong } from '../widgets/loading/useCancellableWork';
import { showFailure } from '../widgets/notices/notice';
import { waitForSentChanges, wasChangeSent } from './sentChanges';

/** Milliseconds until the loading text appears: for faster responses it would only flicker. */
const LOADING_TEXT_DELAY = 1000;

/**
 * Opens records of a list. If the user has just changed a record, it is read again first, as the list may still show
 * its old version.
 */
export function useOpenUpToDateRecord<Row extends { id: string }>(read: (row: Row) => Promise<Row>) {
  const reading = useCancellableWork();
  const isTextShown = useIsTakingLong(reading.isBusy, LOADING_TEXT_DELAY);
  const wantedId = useRef<string>(null);

  useEffect(() => {
    if (!reading.isBusy) return;
    // a form that opens late would receive what the user types elsewhere, and save it on Enter
    const stopIfTyping = ({ target }: FocusEvent) => {
      if (target instanceof Element && target.matches(':read-write')) reading.stop();
    };
    document.addEventListener('focusin', stopIfTyping);
    return () => document.removeEventListener('focusin', stopIfTyping);
  });

  /** Always reads the record first, for forms that need more or newer data than the list has. */
  async function readAndOpen<Opened>(
    id: string,
    readFull: () => Promise<Opened>,
    show: (opened: Opened) => void,
  ) {
    // ignores the second click of a double click on a record; a click on another record cancels the first request
    if (wantedId.current === id) return;
    reading.stop();
    wantedId.current = id;
    try {
      await reading.runWork(async (signal) => {
        await rejectIfSessionReplaced(waitForSentChanges(id));
        const opened = await rejectIfSessionReplaced(readFull());
        if (!signal.aborted) show(opened);
      });
    } catch (failure) {
      showFailure(failure);
    } finally {
      if (wantedId.current === id) wantedId.current = null;
    }
  }

  return {
    async open(listed: Row, show: (row: Row) => void) {
      if (wasChangeSent(listed.id)) return readAndOpen(listed.id, () => read(listed), show);
      // a record that is still loading would replace this one
      reading.stop();
      show(listed);
    },
    readAndOpen,
    /** Cancels the loading of a record, which would open above what the user does next. */
    stop: reading.stop,
    dialog: (
      <ProgressDialog
        text={isTextShown ? 'Carregando registro...' : undefined}
        action={<Button onClick={reading.stop}>Não aguardar</Button>}
      />
    ),
  };
}
