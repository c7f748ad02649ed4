/**
 * What each type of question asks for, by which all rules about answers go.
 *
 * A new type begins in `records/formRecords.ts`; the compiler then names this table and every other that wants a row for
 * it, such as its field in the runner, its picture and its place in the builder. It can't name comparisons with a single
 * type: ask for the kind instead.
 */
import type { AnswerPayload } from './records/executionRecords';
import type { FormQuestion, QuestionTypeCode } from './records/formRecords';
import type { MediaType } from './records/uploadRecords';

/** The members of an answer of which one holds its value. */
export type AnswerValueField = Exclude<keyof AnswerPayload, 'pergunta_id' | 'observacao'>;

interface ValueTraits {
  /** A choice is made among the question's options, which earn its points and fire its rules. */
  kind: 'text' | 'number' | 'rating' | 'choice' | 'date' | 'time';
  valueField: AnswerValueField;
}

/** Their content travels by itself; the answer carries at most an observation. */
const MEDIA = { kind: 'media', valueField: null } as const;

/** Of what this program doesn't know: it is shown, and never answered. */
const UNKNOWN = { kind: null, valueField: null } as const;

export type QuestionTypeTraits = ValueTraits | typeof MEDIA | typeof UNKNOWN;

const QUESTION_TYPES = {
  TEXTO_CURTO: { kind: 'text', valueField: 'valor_texto' },
  TEXTO_LONGO: { kind: 'text', valueField: 'valor_texto' },
  NUMERO: { kind: 'number', valueField: 'valor_numero' },
  NOTA: { kind: 'rating', valueField: 'valor_numero' },
  SIM_NAO: { kind: 'choice', valueField: 'valor_booleano' },
  LISTA_SUSPENSA: { kind: 'choice', valueField: 'opcao_id' },
  ESCOLHA_UNICA: { kind: 'choice', valueField: 'opcao_id' },
  MULTIPLA_ESCOLHA: { kind: 'choice', valueField: 'opcao_ids' },
  DATA: { kind: 'date', valueField: 'valor_data' },
  HORA: { kind: 'time', valueField: 'valor_hora' },
  FOTO: MEDIA,
  ASSINATURA: MEDIA,
  ARQUIVO: MEDIA,
  DESCONHECIDO: UNKNOWN,
} as const satisfies Record<MediaType, typeof MEDIA> &
  Record<Exclude<QuestionTypeCode, MediaType>, ValueTraits | typeof UNKNOWN>;

export const ANSWER_VALUE_FIELDS: ReadonlySet<AnswerValueField> = new Set(
  Object.values(QUESTION_TYPES).flatMap(({ valueField }) => valueField ?? []),
);

export function traitsOf(type: string): QuestionTypeTraits {
  return Object.hasOwn(QUESTION_TYPES, type) ? QUESTION_TYPES[type as QuestionTypeCode] : UNKNOWN;
}

export const answerKindOf = (question: FormQuestion) => traitsOf(question.tipo_pergunta_codigo).kind;

/** Where the value of the question's answer lies; null where it has none. */
export const valueFieldOf = (question: FormQuestion) => traitsOf(question.tipo_pergunta_codigo).valueField;

export const isMediaQuestion = (question: FormQuestion) => answerKindOf(question) === 'media';

export const isMediaType = (type: unknown): type is MediaType =>
  typeof type === 'string' && traitsOf(type).kind === 'media';
