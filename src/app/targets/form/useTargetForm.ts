import { useState } from 'react';
import type { TargetRecord, TargetSave } from '../../../client/records/target';
import { useRecordForm } from '../../core/saving/edits/useRecordForm';
import { refusedTargetFields } from './refusedTargetFields';
import {
  isTargetEdited,
  type TargetFormValues,
  targetFormErrors,
  targetFormValues,
  targetSave,
} from './targetForm';
import { usePositionCapture } from './usePositionCapture';

export function useTargetForm(record: TargetRecord | null, targetWord: string, readOnly: boolean) {
  const [start] = useState(() => targetFormValues(record));
  const form = useRecordForm(start, (values) => targetFormErrors(values, start, targetWord));
  const position = usePositionCapture(({ latitude, longitude }) =>
    form.change({ latitude: String(latitude), longitude: String(longitude) }),
  );

  function editor(save: (target: TargetSave) => unknown) {
    const { validate, ...rest } = form.editor((values) => save(targetSave(values)));
    return {
      ...rest,
      validate: () => validate() ?? position.askForPatience(),
      readRefusal: (failure: unknown) => refusedTargetFields(failure, targetWord),
      dirty: isTargetEdited(start, form.values),
    };
  }

  const field = (name: keyof TargetFormValues) => ({
    ...form.field(name),
    slotProps: { htmlInput: { readOnly } },
  });

  return { ...form, field, position, editor, readOnly };
}

export type TargetForm = ReturnType<typeof useTargetForm>;
