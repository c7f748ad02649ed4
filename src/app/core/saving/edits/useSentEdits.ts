import { useState } from 'react';
import { isFormDirty } from './edits';

/**
 * Tells whether all that was edited is on its way to the server: then leaving loses none of it. People may have gone on
 * typing meanwhile.
 */
export function useSentEdits(edits: unknown) {
  const [sent, setSent] = useState<{ edits: unknown } | null>(null);

  /** Saves the edits, which includes what is read before that. */
  async function during<Outcome>(save: () => Promise<Outcome>): Promise<Outcome> {
    const own = { edits };
    setSent(own);
    try {
      return await save();
    } finally {
      setSent((present) => (present === own ? null : present));
    }
  }

  return { areSent: sent !== null && !isFormDirty(sent.edits, edits), during };
}
