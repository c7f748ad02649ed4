/** An answer in words, for those who only read it. */
import { ANSWER_VALUE_FIELD, type AnswerValueField } from '../../../../src/form/answers';
import { activeQuestionOptions, questionTypeOf } from '../../../../src/form/formItems';
import type { FormQuestion } from '../../../../src/form/formRecords';
import { isoDateToBr } from '../../../../src/text/time/dates';

/** Null where the question holds no value. */
export function answerText(
  question: FormQuestion,
  answer: Partial<Record<AnswerValueField, unknown>>,
): string | null {
  const field = ANSWER_VALUE_FIELD[questionTypeOf(question)];
  const value = field && answer[field];
  // The loose comparison catches undefined as well as null, but lets false and 0 through, so these
  // read "Não" and "0" instead of counting as missing.
  if (value == null) return null;
  switch (field) {
    case 'valor_booleano':
      return value ? 'Sim' : 'Não';
    case 'valor_numero':
      return Number(value).toLocaleString('pt-BR', { maximumFractionDigits: 4 });
    case 'valor_data':
      return isoDateToBr(String(value));
    case 'valor_hora':
      // Keeps hours and minutes only: "14:30:00" becomes "14:30".
      return String(value).slice(0, 5);
    case 'opcao_id':
    case 'opcao_ids': {
      // Flattening lets a single id and a list of ids take the same path. The texts follow the
      // order of the question's options, ids without an active option drop out, and null replaces
      // an empty result.
      const chosen = [value].flat();
      const options = activeQuestionOptions(question).filter(({ id }) => chosen.includes(id));
      return options.map(({ descricao }) => descricao).join(', ') || null;
    }
    default:
      return String(value);
  }
}
