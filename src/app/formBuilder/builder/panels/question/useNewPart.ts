import { useRef } from 'react';
import { useEditsInFlight } from '../../../../core/saving/edits/useEditsInFlight';
import { useIsMounted } from '../../../../core/widgets/useIsMounted';
import type { Making } from '../../actions/partMaking';
import type { Execute } from '../../actions/useExecute';

/**
 * Creates an option or rule from the `values` of a form. Then closes the form, unless the user already edits the next
 * one.
 */
export function useNewPart(values: unknown, execute: Execute, onClose: () => void) {
  const { areSent, trackSave } = useEditsInFlight(values);
  const isShown = useIsMounted();
  /** Kept after a failure, so that a retry makes no duplicate. */
  const making = useRef<Making>(null);

  async function make(begin: () => Making) {
    making.current ??= begin();
    const own = making.current;
    const close = () => {
      if (isShown() && making.current === own) onClose();
    };
    if (await trackSave(() => execute(own, close))) close();
  }

  return {
    areSent,
    make,
    /** Call this when the values change: they are a new part, not a retry. */
    edit() {
      making.current = null;
    },
  };
}
