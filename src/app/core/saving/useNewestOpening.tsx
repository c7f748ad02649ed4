import { Button } from '@mui/material';
import { useRef } from 'react';
import { responseForSameSession } from '../../../client/session/requestSession';
import { ProgressDialog } from '../widgets/dialogs/ProgressDialog';
import { usePatience, useTakesLong } from '../widgets/loading/usePatience';
import { showFailure } from '../widgets/notices/notice';
import { endOfSending, wasSent } from './sendings';

/** Milliseconds until the loading text appears: for faster responses it would only flicker. */
const A_MOMENT = 1000;

/**
 * Opens records of a list. A record that the user has changed is read again first, as the list may still show its old
 * version.
 */
export function useNewestOpening<Row extends { id: string }>(read: (row: Row) => Promise<Row>) {
  const reading = usePatience();
  const isTold = useTakesLong(reading.isBusy, A_MOMENT);
  const wantedId = useRef<string>(null);

  /** Always reads the record first, for forms that need more or newer data than the list has. */
  async function readAndOpen<Opened>(
    id: string,
    readFull: () => Promise<Opened>,
    show: (opened: Opened) => void,
  ) {
    // ignores the second click of a double click; a click on another record replaces the first
    if (wantedId.current === id) return;
    reading.stop();
    wantedId.current = id;
    try {
      await reading.during(async (signal) => {
        await responseForSameSession(endOfSending(id));
        const opened = await responseForSameSession(readFull());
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
      if (wasSent(listed.id)) return readAndOpen(listed.id, () => read(listed), show);
      // a record that is still loading would replace this one
      reading.stop();
      show(listed);
    },
    readAndOpen,
    /** Cancels the loading of a record, which would open above what the user does next. */
    stop: reading.stop,
    dialog: (
      <ProgressDialog
        text={isTold ? 'Carregando registro...' : undefined}
        action={<Button onClick={reading.stop}>Não aguardar</Button>}
      />
    ),
  };
}
