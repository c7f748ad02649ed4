import { useEffect, useEffectEvent } from 'react';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import type { Execute } from '../actions/useExecute';

/** Props of every properties panel. */
export interface PanelTools {
  data: FormBuilderData;
  /** True while a change is saved, or if the user may not edit. */
  disabled: boolean;
  execute: Execute;
  /**
   * Reports whether the panel `key` has unsaved edits, so that the builder asks before discarding them. `isSent` means
   * that they are already being saved.
   */
  onDirtyChange: (key: string, dirty: boolean, isSent: boolean) => void;
}

export function useDirtyRegistration(
  key: string,
  dirty: boolean,
  isSent: boolean,
  onDirtyChange: PanelTools['onDirtyChange'],
) {
  const report = useEffectEvent(onDirtyChange);
  useEffect(() => {
    report(key, dirty, isSent);
    return () => report(key, false, false);
  }, [key, dirty, isSent]);
}
