import { deleteRecord } from '../../../../client/deleteRecord';
import { fieldErrorsOf } from '../../../../client/errors';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import { useMergedEdits } from '../../../core/saving/edits/useMergedEdits';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import { useFieldErrors } from '../../../core/widgets/forms/useFieldErrors';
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
  const record = useMergedEdits((find(data) ?? last) as Values);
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
        // the field that it stands under may be on another tab
        showErrorNotice(first);
        return false;
      }
      async function saveOver(newest: FormBuilderData) {
        try {
          await send(() => save({ ...stillThere(find(newest)), ...edits }));
        } catch (failure) {
          fieldErrors.refuse(fieldErrorsOf(failure));
          throw failure;
        }
      }
      // until the form is there as it was saved, the edits stand for it
      return trackSave(() => execute(saveOver, discardEdits));
    },
    remove: (path: string) =>
      execute(async () => {
        await deleteRecord(path);
        // before the form is read again, or they would be kept as if somebody else had deleted it
        discardEdits();
      }),
  };
}
