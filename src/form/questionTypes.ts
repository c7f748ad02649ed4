/**
 * Traits of each question type, on which all code for answers relies.
 *
 * A new type starts in `records/formRecords.ts`; the compiler then reports this table and every other that needs a row
 * for it, such as its field in the runner, its icon and its place in the builder. It can't report comparisons with a
 * single type: compare the kind instead.
 */
import type { AnswerPayload } from './records/executionRecords';
import type { FormQuestion, QuestionTypeCode } from './records/formRecords';
import type { MediaType } from './records/uploadRecords';

/** Members of an answer that can hold its value; each answer uses one of them. */
export type AnswerValueField = Exclude<keyof AnswerPayload, 'pergunta_id' | 'observacao'>;

interface ValueTraits {
  /** For a `choice`, points and rules depend on the chosen options. */
  kind: 'text' | 'number' | 'rating' | 'choice' | 'date' | 'time';
  valueField: AnswerValueField;
}

/** Photos, files and signatures are uploaded separately; the answer itself has at most an observation. */
const MEDIA = { kind: 'media', valueField: null } as const;

/** For types that this version doesn't know: the question is shown, but can't be answered. */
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

export function questionTypeTraits(type: string): QuestionTypeTraits {
  return Object.hasOwn(QUESTION_TYPES, type) ? QUESTION_TYPES[type as QuestionTypeCode] : UNKNOWN;
}

export const answerKindOf = (question: FormQuestion) =>
  questionTypeTraits(question.tipo_pergunta_codigo).kind;

/** Returns the member that holds the value of the question's answer; null if it has none. */
export const answerValueFieldOf = (question: FormQuestion) =>
  questionTypeTraits(question.tipo_pergunta_codigo).valueField;

export const isMediaQuestion = (question: FormQuestion) => answerKindOf(question) === 'media';

/** Photos can be required for questions of any type. */
export const acceptsPhotosOrFiles = (question: FormQuestion) =>
  isMediaQuestion(question) || question.exige_foto === true;

export const isMediaType = (type: unknown): type is MediaType =>
  typeof type === 'string' && questionTypeTraits(type).kind === 'media';
