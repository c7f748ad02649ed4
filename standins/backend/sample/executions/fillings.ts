/** Sample answers. A few sets for each form are reused for all its executions. */
import { answerKindOf } from '../../../../src/form/questionTypes';
import type { AnswerPayload, ScoreSummary } from '../../../../src/form/records/executionRecords';
import type { FormQuestion, FormSnapshot } from '../../../../src/form/records/formRecords';
import { evaluateRulesForAnswers } from '../../../../src/form/rules/evaluation';
import { computeScoreSummary } from '../../../../src/form/scores/scoring';
import { type AnswerContent, buildAnswerContent } from '../../executions/filling/answers';
import type { QuestionDraft } from '../forms/formDrafts';
import type { SampleRandom } from '../random';

/**
 * An answer that isn't tied to an execution yet, so that many executions can use it.
 */
export interface SampleAnswer {
  question: FormQuestion;
  template: AnswerContent;
  /** Only for dates: days between the execution and the date that is answered. */
  daysFromExecution: number | null;
}

/**
 * One consistent set of answers: `score` is computed from exactly the questions in `answers`.
 */
export interface Filling {
  answers: SampleAnswer[];
  score: ScoreSummary;
}

/** Answers every question that the rules don't hide, as in a finished execution. */
export function createFilling(
  snapshot: FormSnapshot,
  drafts: Map<string, QuestionDraft>,
  random: SampleRandom,
): Filling {
  // Every question gets an answer first, hidden or not, because the rules can only be evaluated
  // against answers. The ones that turn out to be hidden are removed below.
  const answers = new Map<string, SampleAnswer>();
  for (const question of snapshot.secoes.flatMap((section) => section.questions)) {
    answers.set(question.id, createSampleAnswer(question, drafts.get(question.id), random));
  }
  const payloads = new Map<string, AnswerPayload>([...answers].map(([id, { template }]) => [id, template]));
  // removing an answer may hide more questions, so repeat until nothing changes
  for (let before = 0; before !== payloads.size; ) {
    // The loop ends after a pass that removes nothing. Answers are only ever removed, so it must
    // end, and a form without questions skips it altogether.
    before = payloads.size;
    const { applicableQuestionIds } = evaluateRulesForAnswers(snapshot, payloads);
    // A Map allows deleting the current entry while its keys are iterated, so no copy of the keys
    // is needed.
    for (const id of payloads.keys()) if (!applicableQuestionIds.has(id)) payloads.delete(id);
  }
  return {
    answers: [...answers.values()].filter(({ question }) => payloads.has(question.id)),
    score: computeScoreSummary(snapshot, [...payloads.values()]),
  };
}

/**
 * Question without a draft get no examples and the range 0 to 0.
 */
function createSampleAnswer(
  question: FormQuestion,
  { examples = [], usual = [0, 0] }: Partial<QuestionDraft> = {},
  random: SampleRandom,
): SampleAnswer {
  // Spreading `false` adds nothing, so `observacao` exists only if the question allows it and the
  // draw succeeds.
  const payload: AnswerPayload = {
    pergunta_id: question.id,
    ...createAnswerValue(question, examples, usual, random),
    ...(question.permite_observacao &&
      random.chance(0.4) && { observacao: 'Conferido com o responsável pelo local.' }),
  };
  // A date is kept as a number of days, because the same filling serves executions on different
  // days.
  return {
    question,
    template: buildAnswerContent(question, payload),
    daysFromExecution: answerKindOf(question) === 'date' ? random.between(...usual) : null,
  };
}

/**
 * Returns just the value field that belongs to the question type; `createSampleAnswer` adds the
 * question id.
 */
function createAnswerValue(
  question: FormQuestion,
  examples: string[],
  [lowest, highest]: [number, number],
  random: SampleRandom,
): Omit<AnswerPayload, 'pergunta_id'> {
  const optionIds = question.options.map((option) => option.id);
  switch (question.tipo_pergunta_codigo) {
    case 'TEXTO_CURTO':
    case 'TEXTO_LONGO':
      return { valor_texto: random.pick(examples) };
    case 'NUMERO':
      // Rounding to two decimals removes floating-point noise, such as 0.30000000000000004 for 0.1
      // + 0.2.
      return { valor_numero: Number((lowest + random.between(0, highest - lowest)).toFixed(2)) };
    case 'NOTA':
      // Keeps ratings in the upper half of the scale, which is 5 if the question sets no maximum.
      // With a maximum of 10 and a draw of 0.6, the factor is 0.8 and the rating 8.
      return { valor_numero: Math.round((question.nota_maxima ?? 5) * (0.5 + random.next() / 2)) };
    case 'SIM_NAO':
      return { valor_booleano: random.chance(0.75) };
    case 'LISTA_SUSPENSA':
    case 'ESCOLHA_UNICA':
      return { opcao_id: random.pick(optionIds) };
    case 'MULTIPLA_ESCOLHA':
      // The first option is always chosen, so the answer is empty only for a question without
      // options.
      return { opcao_ids: optionIds.filter((_, index) => index === 0 || random.chance(0.5)) };
    case 'HORA':
      return {
        valor_hora: `${String(random.between(6, 7)).padStart(2, '0')}:${random.pick(['00', '15', '30', '45'])}`,
      };
    // These types carry no value in the payload. They still count as answered, so they stay in the
    // filling unless a rule hides them.
    case 'DATA':
    case 'FOTO':
    case 'ASSINATURA':
    case 'ARQUIVO':
    case 'DESCONHECIDO':
      return {};
  }
}
