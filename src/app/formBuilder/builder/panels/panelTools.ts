import { useEffect, useEffectEvent } from 'react';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import type { Execute } from '../actions/useExecute';

/** What every panel of the builder is given. */
export interface PanelTools {
  data: FormBuilderData;
  /** A change runs, or the person may only read. */
  disabled: boolean;
  execute: Execute;
  /**
   * The builder asks before it drops what a panel holds unsaved; `key` names the panel. What is on its way to the server
   * isn't lost with it.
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
