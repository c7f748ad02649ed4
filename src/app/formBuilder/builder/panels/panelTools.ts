import { useEffect, useEffectEvent } from 'react';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import type { ExecuteFormChange } from '../actions/useFormChangeQueue';

/** Props of every properties panel. */
export interface PanelTools {
  data: FormBuilderData;
  /** True while a change is saved, or if the user may not edit. */
  disabled: boolean;
  execute: ExecuteFormChange;
  /**
   * Reports whether the panel `key` has unsaved edits, so that the builder asks before discarding them. `isSent` means
   * that the edits are already being saved.
   */
  onDirtyChange: (key: string, dirty: boolean, isSent: boolean) => void;
}

export function useDirtyRegistration(
  key: string,
  dirty: boolean,
  isSent: boolean,
  onDirtyChange: PanelTools['onDirtyChange'],
) {
  const reportDirty = useEffectEvent(onDirtyChange);
  useEffect(() => {
    reportDirty(key, dirty, isSent);
    return () => reportDirty(key, false, false);
  }, [key, dirty, isSent]);
}
