/** What people answer to a form. A few fillings of each form serve all its executions. */
import type { AnswerPayload, ExecutionAnswer, ScoreSummary } from '../../../../src/form/executionRecords';
import type { FormQuestion, FormSnapshot } from '../../../../src/form/formRecords';
import { evaluateRulesForAnswers } from '../../../../src/form/rules/evaluation';
import { answerScorePoints, computeScoreSummary } from '../../../../src/form/scoring';
import type { SampleRandom } from '../random';
import { localDay, type SampleTime } from '../time';

/** An answer without what each execution gives it: its own id and times. */
type AnswerTemplate = Omit<ExecutionAnswer, 'id' | 'execucao_id' | 'respondido_em' | 'updated_at'>;

export interface Filling {
  answers: { question: FormQuestion; template: AnswerTemplate }[];
  score: ScoreSummary;
}

/** Answers every question that the rules leave applicable, as a finished execution has it. */
export function sampleFilling(
  snapshot: FormSnapshot,
  examples: Map<string, string[]>,
  random: SampleRandom,
  time: SampleTime,
): Filling {
  const questions = snapshot.secoes.flatMap((section) => section.questions);
  const answers = new Map<string, AnswerPayload>();
  for (const question of questions) {
    const value = answerTo(question, examples.get(question.id) ?? [], random, time);
    answers.set(question.id, { pergunta_id: question.id, ...value });
  }
  // an answer that goes may have shown another question, so look again until all that is left belongs there
  for (let before = 0; before !== answers.size; ) {
    before = answers.size;
    const { applicableQuestionIds } = evaluateRulesForAnswers(snapshot, answers);
    for (const id of answers.keys()) if (!applicableQuestionIds.has(id)) answers.delete(id);
  }
  return {
    answers: questions.flatMap((question) => {
      const payload = answers.get(question.id);
      return payload ? [{ question, template: templateOf(question, payload) }] : [];
    }),
    score: computeScoreSummary(snapshot, [...answers.values()]),
  };
}

function templateOf(question: FormQuestion, payload: AnswerPayload): AnswerTemplate {
  const chosen = question.options.filter(
    ({ id }) => id === payload.opcao_id || payload.opcao_ids?.includes(id),
  );
  return {
    ...payload,
    snapshot_pergunta_id: question.snapshot_id ?? question.id,
    opcoes: chosen.map(({ id, snapshot_id = id, descricao }) => ({
      id,
      id_original: id,
      snapshot_id,
      descricao,
    })),
    nota_obtida: answerScorePoints(question, payload),
    deleted_at: null,
  };
}

function answerTo(
  question: FormQuestion,
  examples: string[],
  random: SampleRandom,
  time: SampleTime,
): Omit<AnswerPayload, 'pergunta_id'> {
  const optionIds = question.options.map((option) => option.id);
  switch (question.tipo_pergunta_codigo) {
    case 'TEXTO_CURTO':
    case 'TEXTO_LONGO':
      return { valor_texto: random.pick(examples) };
    case 'NUMERO': {
      const [lowest, highest] = [question.valor_minimo ?? 0, question.valor_maximo ?? 100];
      // most measures lie in the lower part of what is allowed
      return { valor_numero: Math.round(lowest + (highest - lowest) * random.next() ** 2) };
    }
    case 'NOTA':
      return { valor_numero: Math.round((question.nota_maxima ?? 5) * (0.5 + random.next() / 2)) };
    case 'SIM_NAO':
      return { valor_booleano: random.chance(0.75) };
    case 'LISTA_SUSPENSA':
    case 'ESCOLHA_UNICA':
      return { opcao_id: random.pick(optionIds) };
    case 'MULTIPLA_ESCOLHA':
      return { opcao_ids: optionIds.filter((_, index) => index === 0 || random.chance(0.5)) };
    case 'DATA':
      return { valor_data: localDay(time.at(random.between(-3, 20), 12)) };
    case 'HORA':
      return {
        valor_hora: `${String(random.between(6, 9)).padStart(2, '0')}:${random.pick(['00', '15', '30', '45'])}`,
      };
    default:
      return {};
  }
}
