/** Reads the values of answers, both stored ones and those about to be saved. */
import { allIdsOf, canonicalId, findActiveOption, findYesNoOption } from './formItems';
import { ANSWER_VALUE_FIELDS, answerValueFieldOf } from './questionTypes';
import type { AnswerPayload, ExecutionAnswer } from './records/executionRecords';
import type { FormOption, FormQuestion } from './records/formRecords';

export interface StoredAnswer extends AnswerPayload {
  /**
   * Chosen options with their names, as the server sent them. Outdated after a change on the phone, which updates only
   * the ids.
   */
  opcoes?: ExecutionAnswer['opcoes'];
  deleted_at?: string | null;
}

/** Answers by `pergunta_id`; null for a question without an answer. */
export type AnswerIndex = ReadonlyMap<string, StoredAnswer | null>;

export function findAnswer<Answer extends StoredAnswer>(
  question: FormQuestion,
  answers: ReadonlyMap<string, Answer | null>,
): Answer | null {
  const answer =
    answers.get(canonicalId(question)) ?? answers.get(question.id) ?? answers.get(question.snapshot_id ?? '');
  return answer && !answer.deleted_at ? answer : null;
}

type OptionChoice = Pick<StoredAnswer, 'valor_booleano' | 'opcao_id' | 'opcao_ids' | 'opcoes'>;

export function selectedOptionIds(answer: OptionChoice): string[] {
  return answer.opcao_ids ?? answer.opcoes?.map((option) => option.id) ?? [];
}

export function chosenOptionIds(question: FormQuestion, answer: OptionChoice): string[] {
  const field = answerValueFieldOf(question);
  if (field === 'valor_booleano' && answer.valor_booleano != null) {
    const option = findYesNoOption(question, answer.valor_booleano);
    return option ? [option.id] : [];
  }
  if (answer.opcao_id) return [answer.opcao_id];
  return field === 'opcao_id' && answer.opcao_id === null ? [] : selectedOptionIds(answer);
}

/** Compares all ids of the option, as answers stored on the phone may use its id in the original form. */
export const isOptionChosen = (
  option: Pick<FormOption, 'id' | 'id_original' | 'snapshot_id'>,
  ids: readonly string[],
) => allIdsOf(option).some((id) => ids.includes(id));

/** Returns the chosen ids, with all other ids that rules may use for the same options. */
export function getAllIdsOfChosenOptions(question: FormQuestion, chosen: string[]): Set<string> {
  return new Set(
    chosen.flatMap((id) => {
      const option = findActiveOption(question, id);
      return option ? allIdsOf(option) : id;
    }),
  );
}

export function answerHasContent(question: FormQuestion, answer: AnswerPayload | null | undefined): boolean {
  if (!answer) return false;
  // `String([])` is empty, so an empty list counts as no value
  const hasValue = [...ANSWER_VALUE_FIELDS].some((field) => String(answer[field] ?? '').trim() !== '');
  // old forms may lack `permite_observacao`
  return hasValue || (question.permite_observacao === true && Boolean(answer.observacao));
}
