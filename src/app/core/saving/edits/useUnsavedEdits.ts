import { useState } from 'react';
import { useInvalidFields } from '../../widgets/forms/invalidFields/InvalidFields';
import { UnconfirmedSaves } from '../lostResponses/UnconfirmedSaves';
import { findEdits } from './edits';
import { useSentEditsTracking } from './useSentEditsTracking';

/**
 * Holds the user's edits separately from the saved record. So other fields show colleagues' changes at once, and saving
 * doesn't revert them.
 */
export function useUnsavedEdits<Values extends object>(saved: Values) {
  const [held, setHeld] = useState<Partial<Values>>({});
  const [saves] = useState(() => new UnconfirmedSaves<Values>());
  const edits = saves.findUnsavedEdits(saved, held);
  // drops edits that equal the saved value: if a colleague changes it later, the field must show that
  if (Object.keys(edits).length < Object.keys(held).length) setHeld(edits);
  const values: Values = { ...saved, ...edits };
  const invalidFields = useInvalidFields();
  const { areSent, trackSave } = useSentEditsTracking([edits, invalidFields.exist]);

  return {
    values,
    edits,
    dirty: Object.keys(edits).length > 0 || invalidFields.exist,
    /**
     * Number and date fields with invalid texts. Pass this to the `InvalidFieldsProvider` around the fields, and check
     * it before a save.
     */
    invalidFields,
    change: (changed: Partial<Values>) => setHeld((current) => ({ ...current, ...changed })),
    /** Whether all edits are being saved, so that leaving the form loses none. Wrap the whole save in `trackSave`. */
    areSent,
    trackSave,
    /**
     * Sends the edits, or other values. If the response is lost, the server may have stored them: undoing them is then
     * an edit that must be saved, too.
     */
    send: <Result>(save: () => Promise<Result>, sent: Partial<Values> = edits) =>
      saves.sendSaveRequest(sent, save),
    /** Discards the edits. If called after a save, edits that the user has made during the save stay. */
    discardEdits() {
      setHeld((current) => findEdits(held, current));
      invalidFields.resetAll();
    },
  };
}
