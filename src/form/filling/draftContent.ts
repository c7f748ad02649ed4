/** What a draft amounts to as it stands: whether it answers its question, what it chooses and what it earns. */
import { ANSWER_VALUE_FIELD, chosenOptionIds, expandOptionIds } from '../answers';
import { questionTypeOf } from '../formItems';
import type { FormQuestion } from '../formRecords';
import { answerScorePoints } from '../scores/scoring';
import type { AnswerDraft, DraftFile } from './answerDraft';
import { buildAnswerPayload } from './draftValues';

/** The media of one question that are stored, on the server or on this phone. */
export interface StoredMedia {
  photos: readonly unknown[];
  files: readonly unknown[];
  signature: unknown;
}

export const draftFilesOf = ({ files }: Pick<AnswerDraft, 'files'>, kind: DraftFile['kind']) =>
  files.filter((file) => file.kind === kind);

export function isDraftAnswered(
  question: FormQuestion,
  draft: AnswerDraft,
  media?: Pick<StoredMedia, 'files' | 'signature'>,
): boolean {
  const type = questionTypeOf(question);
  switch (ANSWER_VALUE_FIELD[type]) {
    case 'valor_texto':
      return draft.text.trim() !== '';
    case 'valor_numero':
      return !['', '-'].includes(draft.number.trim());
    case 'valor_booleano':
      return draft.boolean !== '';
    case 'valor_data':
      return draft.date !== '';
    case 'valor_hora':
      return draft.time !== '';
    case 'opcao_id':
      return draft.optionId !== '';
    case 'opcao_ids':
      return draft.optionIds.length > 0;
    default:
      // photos are counted, as a question may ask for several
      if (type === 'ARQUIVO') {
        return draftFilesOf(draft, 'ARQUIVO').length > 0 || Boolean(media?.files.length);
      }
      return type === 'ASSINATURA' && Boolean(media?.signature);
  }
}

/** Under every id by which a rule may name the options. */
export function draftSelectedOptionIds(question: FormQuestion, draft: AnswerDraft): Set<string> {
  return expandOptionIds(question, chosenOptionIds(question, buildAnswerPayload(question, draft)));
}

export function draftScore(question: FormQuestion, draft: AnswerDraft): number | null {
  return answerScorePoints(question, buildAnswerPayload(question, draft));
}
