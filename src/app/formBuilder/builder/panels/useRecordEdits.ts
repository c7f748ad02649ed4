import { useEffect, useEffectEvent, useState } from 'react';
import { fieldErrorsOf } from '../../../../client/errors';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import { useEditsOver } from '../../../core/widgets/forms/useEditsOver';
import { showErrorNotice } from '../../../core/widgets/notices/notice';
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
  /** What can be said without the server. */
  check?: (values: Values) => FieldErrors;
}

/** One person's edits of a record, which are saved together. */
export function useRecordEdits<Values extends object>(
  { data, disabled, execute, onDirtyChange }: PanelTools,
  { key, find, save, check = () => ({}) }: EditedRecord<Values>,
) {
  // a panel is drawn only while its record is there
  const { values, edits, dirty, change, drop } = useEditsOver(find(data) as Values);
  const [errors, setErrors] = useState<FieldErrors>({});
  useDirtyRegistration(key, dirty, onDirtyChange);

  return {
    values,
    dirty,
    disabled,
    errors,
    change(changed: Partial<Values>) {
      change(changed);
      const isOther = ([field]: [string, unknown]) => !Object.hasOwn(changed, field);
      setErrors((current) => Object.fromEntries(Object.entries(current).filter(isOther)));
    },
    async save() {
      const found = check(values);
      setErrors(found);
      const [first] = Object.values(found);
      if (first) {
        // the field that it stands under may be on another tab
        showErrorNotice(first);
        return false;
      }
      const isSaved = await execute(async (newest) => {
        try {
          await save({ ...stillThere(find(newest)), ...edits });
        } catch (failure) {
          setErrors(fieldErrorsOf(failure));
          throw failure;
        }
      });
      if (isSaved) drop();
      return isSaved;
    },
  };
}
