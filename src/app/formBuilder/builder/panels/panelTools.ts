import { useEffect, useEffectEvent } from 'react';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import type { Execute } from '../actions/useExecute';

/** What every panel of the builder is given. */
export interface PanelTools {
  data: FormBuilderData;
  /** A change runs, or the person may only read. */
  disabled: boolean;
  execute: Execute;
  /** The builder asks before it drops what a panel holds unsaved; `key` names the panel. */
  onDirtyChange: (key: string, dirty: boolean) => void;
}

export function useDirtyRegistration(
  key: string,
  dirty: boolean,
  onDirtyChange: PanelTools['onDirtyChange'],
) {
  const report = useEffectEvent(onDirtyChange);
  useEffect(() => {
    report(key, dirty);
    return () => report(key, false);
  }, [key, dirty]);
}
