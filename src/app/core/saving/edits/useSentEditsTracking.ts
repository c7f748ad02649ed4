import { useState } from 'react';
import { isFormDirty } from './edits';

/**
 * Tracks whether the save in flight contains all edits. The user may have typed more since it began, which would be
 * lost by leaving the form.
 */
export function useSentEditsTracking(edits: unknown) {
  const [sent, setSent] = useState<{ edits: unknown } | null>(null);

  /** Runs a save of the current edits, which count as sent until `save` has ended. */
  async function trackSave<Outcome>(save: () => Promise<Outcome>): Promise<Outcome> {
    const own = { edits };
    setSent(own);
    try {
      return await save();
    } finally {
      setSent((present) => (present === own ? null : present));
    }
  }

  return { areSent: sent !== null && !isFormDirty(sent.edits, edits), trackSave };
}
