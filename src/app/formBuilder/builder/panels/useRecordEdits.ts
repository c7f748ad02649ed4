import { useState } from 'react';
import { deleteRecord } from '../../../../client/deleteRecord';
import { fieldErrorsOf } from '../../../../client/errors';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import { errorsBeside, type FieldErrors } from '../../../core/widgets/forms/focusFormField';
import { useEditsOver } from '../../../core/widgets/forms/useEditsOver';
import { showErrorNotice } from '../../../core/widgets/notices/notice';
import { stillThere } from '../builderItems';
import { type PanelTools, useDirtyRegistration } from './panelTools';

interface EditedRecord<Values> {
  key: string;
  /** The record within the form; nothing once somebody has deleted it. */
  find: (data: FormBuilderData) => Values | undefined;
  /** The same as it was last seen, for what is still drawn then. */
  last?: Values;
  save: (values: Values) => Promise<unknown>;
  /** What can be said without the server. */
  check?: (values: Values) => FieldErrors;
}

/** One person's edits of a record, which are saved together. */
export function useRecordEdits<Values extends object>(
  { data, disabled, execute, onDirtyChange }: PanelTools,
  { key, find, last, save, check = () => ({}) }: EditedRecord<Values>,
) {
  const { values, edits, dirty, change, drop } = useEditsOver((find(data) ?? last) as Values);
  const [errors, setErrors] = useState<FieldErrors>({});
  useDirtyRegistration(key, dirty, onDirtyChange);

  return {
    values,
    dirty,
    disabled,
    errors,
    change(changed: Partial<Values>) {
      change(changed);
      setErrors((current) => errorsBeside(changed, current));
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
    remove: (path: string) =>
      execute(async () => {
        await deleteRecord(path);
        // before the form is read again, or they would be kept as if somebody else had deleted it
        drop();
      }),
  };
}
