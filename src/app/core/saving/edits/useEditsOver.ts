import { useState } from 'react';
import { useUnreadTexts } from '../../widgets/forms/unread/UnreadTexts';
import { LostSaves } from '../lost/LostSaves';
import { editsOf } from './edits';
import { useSentEdits } from './useSentEdits';

/**
 * What one person has changed of a record, laid over the record as the server has it. So colleagues may change other
 * fields of it meanwhile: theirs show at once, and saving takes nothing of theirs back.
 */
export function useEditsOver<Values extends object>(saved: Values) {
  const [held, setHeld] = useState<Partial<Values>>({});
  const [saves] = useState(() => new LostSaves<Values>());
  const edits = saves.edits(saved, held);
  // what is as the server has it has not been changed, or no longer: what a colleague makes of it later must show
  if (Object.keys(edits).length < Object.keys(held).length) setHeld(edits);
  const values: Values = { ...saved, ...edits };
  const unread = useUnreadTexts();
  const { areSent, during } = useSentEdits([edits, unread.areThere]);

  return {
    values,
    edits,
    dirty: Object.keys(edits).length > 0 || unread.areThere,
    /** For the `FieldsOfRecord` around its number fields, and to ask before it is saved. */
    unread,
    change: (changed: Partial<Values>) => setHeld((current) => ({ ...current, ...changed })),
    /** For whoever leaves: all of it is on its way. `during` is handed the whole save, with what it reads first. */
    areSent,
    during,
    /** Sends the edits, or other values. What got no response may be stored all the same, and can be taken back. */
    send: <Result>(save: () => Promise<Result>, sent: Partial<Values> = edits) => saves.send(sent, save),
    /** For after a save, too: what was typed while it was on its way is still to be saved. */
    drop() {
      setHeld((current) => editsOf(held, current));
      unread.empty();
    },
  };
}
