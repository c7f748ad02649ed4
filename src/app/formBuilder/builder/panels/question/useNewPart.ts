import { useRef } from 'react';
import { useEditsInFlight } from '../../../../core/saving/edits/useEditsInFlight';
import { useIsMounted } from '../../../../core/widgets/useIsMounted';
import type { Making } from '../../actions/partMaking';
import type { Execute } from '../../actions/useExecute';

/** A form whose `values` become a part of the question. It closes once that is there, unless people write the next one. */
export function useNewPart(values: unknown, execute: Execute, onClose: () => void) {
  const { areSent, trackSave } = useEditsInFlight(values);
  const isShown = useIsMounted();
  /** Kept for another try. */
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
    /** To be called when the values are changed. */
    edit() {
      making.current = null;
    },
  };
}
