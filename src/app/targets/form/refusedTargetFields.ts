import { fieldErrorsOf, normaliseError } from '../../../client/errors';
import { grammaticalGender } from '../../../text/words/grammaticalGender';
import type { FieldErrors } from '../../core/widgets/forms/focusFormField';

/** What the server refused, by field. That a code is taken it says without naming the field. */
export function refusedTargetFields(failure: unknown, targetWord: string): FieldErrors {
  if (normaliseError(failure).code !== 'TARGET_EXTERNAL_CODE_CONFLICT') return fieldErrorsOf(failure);
  const article = grammaticalGender(targetWord) === 'f' ? 'uma' : 'um';
  return {
    codigo_externo: `Já existe ${article} ${targetWord} com este código de identificação neste Portal. Informe outro código.`,
  };
}
