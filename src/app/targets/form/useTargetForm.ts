/*
 * Joins the general record form with the target's own validation, position capture and request
 * conversion. The starting values serve both as the form's initial content and as the reference
 * for validation and for the dirty check.
 */
import { useState } from 'react';
import type { TargetRecord, TargetSave } from '../../../client/records/target';
import { useRecordForm } from '../../core/saving/edits/useRecordForm';
import {
  isTargetEdited,
  type TargetFormValues,
  targetFormValues,
  toTargetSaveRequest,
  validateTargetForm,
} from './targetForm';
import { toTargetFieldErrors } from './toTargetFieldErrors';
import { useDevicePositionCapture } from './useDevicePositionCapture';

export function useTargetForm(record: TargetRecord | null, targetWord: string, readOnly: boolean) {
  // The initializer runs once, so a later change of the record prop doesn't move the reference for
  // edits.
  const [start] = useState(() => targetFormValues(record));
  const form = useRecordForm(start, (values) => validateTargetForm(values, start, targetWord));
  const position = useDevicePositionCapture(({ latitude, longitude }) =>
    form.change({ latitude: String(latitude), longitude: String(longitude) }),
  );

  function editor(save: (target: TargetSave) => unknown) {
    const { validate, ...rest } = form.editor((values) => save(toTargetSaveRequest(values)));
    return {
      ...rest,
      // Field errors come first. The capture is only checked, and its notice only set, when
      // validate returns no field.
      validate: () => validate() ?? position.blockSavingWhileCapturing(),
      readRefusal: (failure: unknown) => toTargetFieldErrors(failure, targetWord),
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
