import { fieldErrorsOf, normaliseError } from '../../../client/errors';
import { phrase } from '../../../text/words/agreement';
import type { FieldErrors } from '../../core/widgets/forms/focusFormField';

/** Converts the server's error to field errors. For a code already in use, the server names no field. */
export function toTargetFieldErrors(failure: unknown, targetWord: string): FieldErrors {
  if (normaliseError(failure).code !== 'TARGET_EXTERNAL_CODE_CONFLICT') return fieldErrorsOf(failure);
  return {
    codigo_externo: `Já existe ${phrase('uma', targetWord)} com este código de identificação neste Portal. Informe outro código.`,
  };
}
