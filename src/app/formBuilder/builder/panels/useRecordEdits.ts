import { useEffect, useEffectEvent } from 'react';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import { useEditsOver } from '../../../core/widgets/forms/useEditsOver';
import { stillThere } from '../builderItems';

/**
 * Changes the form on the server. One change runs after the other: each is given the form as it is once the one before
 * has ended. Answers whether it went well, after the form has been read again; a failure is told here.
 */
export type Execute = (change: (newest: FormBuilderData) => Promise<unknown>) => Promise<boolean>;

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

interface EditedRecord<Values> {
  key: string;
  /** The record within the form; nothing once somebody has deleted it. */
  find: (data: FormBuilderData) => Values | undefined;
  save: (values: Values) => Promise<unknown>;
}

/** One person's edits of a record, which are saved together. */
export function useRecordEdits<Values extends object>(
  { data, disabled, execute, onDirtyChange }: PanelTools,
  { key, find, save }: EditedRecord<Values>,
) {
  // a panel is drawn only while its record is there
  const { values, edits, dirty, change, drop } = useEditsOver(find(data) as Values);
  useDirtyRegistration(key, dirty, onDirtyChange);

  return {
    values,
    dirty,
    disabled,
    change,
    async save() {
      const isSaved = await execute(async (newest) => {
        await save({ ...stillThere(find(newest)), ...edits });
      });
      if (isSaved) drop();
      return isSaved;
    },
  };
}
