import { useRef } from 'react';
import { useSentEditsTracking } from '../../../../core/saving/edits/useSentEditsTracking';
import { useIsMounted } from '../../../../core/widgets/useIsMounted';
import type { FormPartCreator } from '../../actions/partCreators';
import type { ExecuteFormChange } from '../../actions/useFormChangeQueue';

/**
 * Creates an option or rule from the `values` of a form. Then closes the form, unless the user already edits the next
 * one.
 */
export function useOptionOrRuleCreation(values: unknown, execute: ExecuteFormChange, onClose: () => void) {
  const { areSent, trackSave } = useSentEditsTracking(values);
  const isShown = useIsMounted();
  /** Kept after a failure, so that a retry makes no duplicate. */
  const creator = useRef<FormPartCreator>(null);

  async function createPart(buildCreator: () => FormPartCreator) {
    creator.current ??= buildCreator();
    const own = creator.current;
    const close = () => {
      if (isShown() && creator.current === own) onClose();
    };
    if (await trackSave(() => execute(own, close))) close();
  }

  return {
    areSent,
    createPart,
    /** Call this when the user changes the values, so that the next attempt creates a new record. */
    edit() {
      creator.current = null;
    },
  };
}
