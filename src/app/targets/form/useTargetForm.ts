import { useState } from 'react';
import type { TargetRecord, TargetSave } from '../../../client/records/target';
import { useRecordForm } from '../../core/saving/edits/useRecordForm';
import { serverFieldErrors } from './serverFieldErrors';
import {
  isTargetEdited,
  type TargetFormValues,
  targetFormValues,
  toTargetSave,
  validateTargetForm,
} from './targetForm';
import { usePositionCapture } from './usePositionCapture';

export function useTargetForm(record: TargetRecord | null, targetWord: string, readOnly: boolean) {
  const [start] = useState(() => targetFormValues(record));
  const form = useRecordForm(start, (values) => validateTargetForm(values, start, targetWord));
  const position = usePositionCapture(({ latitude, longitude }) =>
    form.change({ latitude: String(latitude), longitude: String(longitude) }),
  );

  function editor(save: (target: TargetSave) => unknown) {
    const { validate, ...rest } = form.editor((values) => save(toTargetSave(values)));
    return {
      ...rest,
      validate: () => validate() ?? position.blockSavingWhileCapturing(),
      readRefusal: (failure: unknown) => serverFieldErrors(failure, targetWord),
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
