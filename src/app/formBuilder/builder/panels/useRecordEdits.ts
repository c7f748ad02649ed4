import { deleteRecord } from '../../../../client/deleteRecord';
import { fieldErrorsOf } from '../../../../client/errors';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import { useUnsavedEdits } from '../../../core/saving/edits/useUnsavedEdits';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import { useFieldErrors } from '../../../core/widgets/forms/useFieldErrors';
import { showErrorNotice } from '../../../core/widgets/notices/notice';
import { assertNotDeleted } from '../builderItems';
import { type PanelTools, useDirtyRegistration } from './panelTools';

interface EditedRecord<Values> {
  key: string;
  /** Returns the record's values, or undefined if the record has been deleted from the form. */
  find: (data: FormBuilderData) => Values | undefined;
  /** Last known values, for a record that is still shown after its deletion. */
  last?: Values;
  save: (values: Values) => Promise<unknown>;
  check?: (values: Values) => FieldErrors;
}

/** Validates and saves the edits of one record. */
export function useRecordEdits<Values extends object>(
  { data, disabled, execute, onDirtyChange }: PanelTools,
  { key, find, last, save, check = () => ({}) }: EditedRecord<Values>,
) {
  const record = useUnsavedEdits((find(data) ?? last) as Values);
  const { values, edits, dirty, invalidFields, change, areSent, trackSave, send, discardEdits } = record;
  const fieldErrors = useFieldErrors();
  useDirtyRegistration(key, dirty, areSent, onDirtyChange);

  return {
    values,
    dirty,
    disabled,
    errors: fieldErrors.errors,
    unread: invalidFields,
    change(changed: Partial<Values>) {
      change(changed);
      fieldErrors.edit(changed);
    },
    async save() {
      if (invalidFields.focusFirst()) return false;
      const found = check(values);
      fieldErrors.find(found);
      const [first] = Object.values(found);
      if (first) {
        // also shown as a notice, as the field with the error may be on another tab
        showErrorNotice(first);
        return false;
      }
      async function saveOntoNewest(newest: FormBuilderData) {
        try {
          await send(() => save({ ...assertNotDeleted(find(newest)), ...edits }));
        } catch (failure) {
          fieldErrors.refuse(fieldErrorsOf(failure));
          throw failure;
        }
      }
      // keeps the edits on the screen until the saved form has been read
      return trackSave(() => execute(saveOntoNewest, discardEdits));
    },
    remove: (path: string) =>
      execute(async () => {
        await deleteRecord(path);
        // must come before the form is read again: a deleted record with unsaved edits would stay in the list
        discardEdits();
      }),
  };
}
