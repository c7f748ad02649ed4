import { Button } from '@mui/material';
import { useRef } from 'react';
import { responseForSameSession } from '../../../client/session/requestSession';
import { ProgressDialog } from '../widgets/dialogs/ProgressDialog';
import { usePatience, useTakesLong } from '../widgets/loading/usePatience';
import { showFailure } from '../widgets/notices/notice';
import { endOfSending, wasSent } from './sendings';

/** In milliseconds. Of what comes sooner, a word that it loads would only flicker. */
const A_MOMENT = 1000;

/**
 * Opens the records of a list. What was changed here, or may have been, is read first, as the list may still show it as it
 * was.
 */
export function useNewestOpening<Row extends { id: string }>(read: (row: Row) => Promise<Row>) {
  const reading = usePatience();
  const isTold = useTakesLong(reading.isBusy, A_MOMENT);
  const wantedId = useRef<string>(null);

  /** For what is to be read in any case, because its form needs more than the list has, or newer data. */
  async function readAndOpen<Opened>(
    id: string,
    readFull: () => Promise<Opened>,
    show: (opened: Opened) => void,
  ) {
    // the second click of a double click; on another record, it corrects the first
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
      // or the record that is still being read would take the place of this one
      reading.stop();
      show(listed);
    },
    readAndOpen,
    /** For whoever has gone on to something else: what is still being read would open over that. */
    stop: reading.stop,
    dialog: (
      <ProgressDialog
        text={isTold ? 'Carregando registro...' : undefined}
        action={<Button onClick={reading.stop}>Não aguardar</Button>}
      />
    ),
  };
}
