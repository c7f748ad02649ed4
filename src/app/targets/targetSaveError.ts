import type { NormalisedApiError } from '../../client/errors';
import { grammaticalGender } from '../../text/words/grammaticalGender';

/** Where the target form shows why a target could not be saved: at a field, or above them all. */
export interface TargetSaveFeedback {
  field: string | null;
  fieldMessage: string;
  bannerMessage: string | null;
}

export function targetSaveErrorFeedback(
  { code, message }: Pick<NormalisedApiError, 'code' | 'message'>,
  targetLabel = 'Alvo',
): TargetSaveFeedback {
  if (code !== 'TARGET_EXTERNAL_CODE_CONFLICT') {
    const bannerMessage = message || 'Não foi possível gravar o registro.';
    return { field: null, fieldMessage: '', bannerMessage };
  }
  const word = targetLabel.trim() || 'Alvo';
  const article = grammaticalGender(word) === 'f' ? 'uma' : 'um';
  return {
    field: 'codigo_externo',
    fieldMessage: `Já existe ${article} ${word} com este código de identificação neste Portal. Informe outro código.`,
    bannerMessage: null,
  };
}
