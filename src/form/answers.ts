/** What an answer says, whether it is about to be saved or comes from the server or the phone's store. */
import type { AnswerPayload } from './executionRecords';
import { allIdsOf, canonicalId, findActiveOption, findYesNoOption, questionTypeOf } from './formItems';
import type { FormQuestion, QuestionTypeCode } from './formRecords';

export type AnswerValueField = Exclude<keyof AnswerPayload, 'pergunta_id' | 'observacao'>;

export const ANSWER_VALUE_FIELD: Readonly<Partial<Record<QuestionTypeCode, AnswerValueField>>> = {
  TEXTO_CURTO: 'valor_texto',
  TEXTO_LONGO: 'valor_texto',
  NUMERO: 'valor_numero',
  NOTA: 'valor_numero',
  SIM_NAO: 'valor_booleano',
  DATA: 'valor_data',
  HORA: 'valor_hora',
  ESCOLHA_UNICA: 'opcao_id',
  LISTA_SUSPENSA: 'opcao_id',
  MULTIPLA_ESCOLHA: 'opcao_ids',
};

/** Their content travels as media; the payload carries at most an observation. */
export const MEDIA_QUESTION_TYPES: readonly QuestionTypeCode[] = ['FOTO', 'ASSINATURA', 'ARQUIVO'];

export interface StoredAnswer extends AnswerPayload {
  /** Beside the ids, the server names the chosen options. */
  opcoes?: { id: string }[];
  deleted_at?: string | null;
}

/** Answers by `pergunta_id`; null for a question that has none. */
export type AnswerIndex = ReadonlyMap<string, StoredAnswer | null>;

export function findAnswer(question: FormQuestion, answers: AnswerIndex): StoredAnswer | null {
  const answer =
    answers.get(canonicalId(question)) ?? answers.get(question.id) ?? answers.get(question.snapshot_id ?? '');
  return answer && !answer.deleted_at ? answer : null;
}

export function selectedOptionIds(answer: StoredAnswer): string[] {
  return answer.opcao_ids ?? answer.opcoes?.map((option) => option.id) ?? [];
}

/** The ids of all options that the answer chooses. */
export function chosenOptionIds(question: FormQuestion, answer: StoredAnswer): string[] {
  if (questionTypeOf(question) === 'SIM_NAO' && answer.valor_booleano != null) {
    const option = findYesNoOption(question, answer.valor_booleano);
    return option ? [option.id] : [];
  }
  return answer.opcao_id ? [answer.opcao_id] : selectedOptionIds(answer);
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
  const value =
    answer.valor_texto ??
    answer.valor_numero ??
    answer.valor_booleano ??
    answer.valor_data ??
    answer.valor_hora ??
    answer.opcao_id ??
    answer.opcao_ids;
  const hasValue = Array.isArray(value) ? value.length > 0 : value != null && String(value).trim() !== '';
  return hasValue || (question.permite_observacao && Boolean(answer.observacao));
}
