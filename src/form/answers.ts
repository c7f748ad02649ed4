/** What an answer says, whether it is about to be saved or comes from the server or the phone's store. */
import { allIdsOf, canonicalId, findActiveOption, findYesNoOption } from './formItems';
import { ANSWER_VALUE_FIELDS, valueFieldOf } from './questionTypes';
import type { AnswerPayload, ExecutionAnswer } from './records/executionRecords';
import type { FormQuestion } from './records/formRecords';

export interface StoredAnswer extends AnswerPayload {
  /**
   * Beside the ids, the server names the chosen options. What was answered on the phone since has only ids, and may
   * lie over the names of before.
   */
  opcoes?: ExecutionAnswer['opcoes'];
  deleted_at?: string | null;
}

/** Answers by `pergunta_id`; null for a question that has none. */
export type AnswerIndex = ReadonlyMap<string, StoredAnswer | null>;

export function findAnswer<Answer extends StoredAnswer>(
  question: FormQuestion,
  answers: ReadonlyMap<string, Answer | null>,
): Answer | null {
  const answer =
    answers.get(canonicalId(question)) ?? answers.get(question.id) ?? answers.get(question.snapshot_id ?? '');
  return answer && !answer.deleted_at ? answer : null;
}

type Choice = Pick<StoredAnswer, 'valor_booleano' | 'opcao_id' | 'opcao_ids' | 'opcoes'>;

export function selectedOptionIds(answer: Choice): string[] {
  return answer.opcao_ids ?? answer.opcoes?.map((option) => option.id) ?? [];
}

/** The ids of all options that the answer chooses. */
export function chosenOptionIds(question: FormQuestion, answer: Choice): string[] {
  const field = valueFieldOf(question);
  if (field === 'valor_booleano' && answer.valor_booleano != null) {
    const option = findYesNoOption(question, answer.valor_booleano);
    return option ? [option.id] : [];
  }
  if (answer.opcao_id) return [answer.opcao_id];
  return field === 'opcao_id' && answer.opcao_id === null ? [] : selectedOptionIds(answer);
}

/** Chosen options under every id by which a rule may name them. */
export function expandOptionIds(question: FormQuestion, chosen: string[]): Set<string> {
  return new Set(
    chosen.flatMap((id) => {
      const option = findActiveOption(question, id);
      return option ? allIdsOf(option) : id;
    }),
  );
}

export function answerHasContent(question: FormQuestion, answer: AnswerPayload | null | undefined): boolean {
  if (!answer) return false;
  // an empty list is an empty text, too
  const hasValue = [...ANSWER_VALUE_FIELDS].some((field) => String(answer[field] ?? '').trim() !== '');
  // old forms may lack the member
  return hasValue || (question.permite_observacao === true && Boolean(answer.observacao));
}
