import { useState } from 'react';
import { useUnreadTexts } from '../../widgets/forms/unread/UnreadTexts';
import { LostSaves } from '../lost/LostSaves';
import { editsOf } from './edits';
import { useSentEdits } from './useSentEdits';

/**
 * Holds the user's edits separately from the saved record. So other fields show colleagues' changes at once, and saving
 * doesn't revert them.
 */
export function useEditsOver<Values extends object>(saved: Values) {
  const [held, setHeld] = useState<Partial<Values>>({});
  const [saves] = useState(() => new LostSaves<Values>());
  const edits = saves.edits(saved, held);
  // drops edits that equal the saved value: if a colleague changes it later, the field must show that
  if (Object.keys(edits).length < Object.keys(held).length) setHeld(edits);
  const values: Values = { ...saved, ...edits };
  const unread = useUnreadTexts();
  const { areSent, during } = useSentEdits([edits, unread.areThere]);

  return {
    values,
    edits,
    dirty: Object.keys(edits).length > 0 || unread.areThere,
    /**
     * Number fields with invalid texts. Pass this to the `InvalidFieldsProvider` around the fields, and check it before
     * a save.
     */
    unread,
    change: (changed: Partial<Values>) => setHeld((current) => ({ ...current, ...changed })),
    /** Whether all edits are being saved, so that leaving the form loses none. Wrap the whole save in `trackSave`. */
    areSent,
    during,
    /**
     * Sends the edits, or other values. If the response is lost, the server may have stored them: undoing them is then
     * an edit, too.
     */
    send: <Result>(save: () => Promise<Result>, sent: Partial<Values> = edits) => saves.send(sent, save),
    /** Discards the edits, also after a save: what the user has typed during the save stays. */
    drop() {
      setHeld((current) => editsOf(held, current));
      unread.empty();
    },
  };
}
