import { useState } from 'react';
import { editsOf } from '../widgets/forms/formState';
import { useUnreadTexts } from '../widgets/forms/unread/UnreadTexts';
import { LostSaves } from './LostSaves';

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

  return {
    values,
    edits,
    dirty: Object.keys(edits).length > 0 || unread.areThere,
    /** For the `FieldsOfRecord` around its number fields, and to ask before it is saved. */
    unread,
    change: (changed: Partial<Values>) => setHeld((current) => ({ ...current, ...changed })),
    /** Sends a save of the edits, or of other values: what nobody has answered may be stored, and can be taken back. */
    send: <Answer>(save: () => Promise<Answer>, sent: Partial<Values> = edits) => saves.send(sent, save),
    /** For after a save, too: what was typed while it was on its way is still to be saved. */
    drop() {
      setHeld((current) => editsOf(held, current));
      unread.empty();
    },
  };
}
