import { Button } from '@mui/material';
import { useState } from 'react';
import { responseForAsker } from '../../../client/session/asker';
import { ProgressDialog } from '../widgets/dialogs/ProgressDialog';
import { usePatience, useTakesLong } from '../widgets/loading/usePatience';
import { showFailure } from '../widgets/notices/notice';

/** In milliseconds. Of what comes sooner, a word that it loads would only flicker. */
const A_MOMENT = 1000;

/**
 * Opens the records of a list. What was changed here, or may have been, is read first: the list may still show it as it was.
 */
export function useNewestOpening<Row extends { id: string }>(read: (row: Row) => Promise<Row>) {
  const [changed] = useState(() => new Set<string>());
  const reading = usePatience();
  const isTold = useTakesLong(reading.isBusy, A_MOMENT);

  async function open(listed: Row, show: (row: Row) => void) {
    // else the record that is read would take the place of this one, in the form that is open by then
    if (reading.isBusy) return;
    if (!changed.has(listed.id)) return show(listed);
    try {
      await reading.during(async (signal) => {
        const row = await responseForAsker(read(listed));
        if (!signal.aborted) show(row);
      });
    } catch (failure) {
      showFailure(failure);
    }
  }

  return {
    open,
    /** To be told of whatever is sent, before it is known what becomes of it. */
    noteChange: (id: string) => changed.add(id),
    dialog: (
      <ProgressDialog
        text={isTold ? 'Carregando registro...' : undefined}
        action={<Button onClick={reading.stop}>Não aguardar</Button>}
      />
    ),
  };
}
