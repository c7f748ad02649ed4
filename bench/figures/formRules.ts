/** What the runner works out again at every key that a worker presses, in a form as large as they get. */
import type { AnswerPayload } from '../../src/form/executionRecords';
import type { FormQuestion, FormSnapshot, RuleAction } from '../../src/form/formRecords';
import { offlineProtocolFor } from '../../src/form/offlineEligibility';
import { evaluateRulesForAnswers } from '../../src/form/rules/evaluation';
import { computeScoreSummary } from '../../src/form/scores/scoring';
import { form, option, question, rule, section } from '../../src/form/testForm';
import { median, timesOf } from '../timing';

const QUESTIONS = 500;
const QUESTIONS_PER_SECTION = 25;
const ROUNDS = 200;
const ACTIONS: RuleAction[] = ['OCULTAR_PERGUNTA', 'MOSTRAR_PERGUNTA', 'OBRIGAR_PERGUNTA', 'MOSTRAR_SECAO'];

const idOf = (kind: string, index: number) => `${kind}-0000-4000-8000-${String(index).padStart(12, '0')}`;
const sectionId = (index: number) => idOf('0d', index);
const questionId = (index: number) => idOf('0a', index);
const optionId = (index: number, place: number) => idOf('0b', index * 4 + place);

const frozen = (id: string) => ({ id_original: id, snapshot_id: `5${id}`, deleted_at: null });

/** Every other question is a choice, the rest are numbers; each has two rules, on questions and sections ahead. */
function buildQuestion(index: number): FormQuestion {
  const isChoice = index % 2 === 0;
  const options = [0, 1, 2, 3].map((place) => {
    const id = optionId(index, place);
    return option(id, { ...frozen(id), pontuacao: place * 1.5 });
  });
  const rules = [1, 2].map((step) => {
    const action = ACTIONS[(index + step) % ACTIONS.length] ?? 'OCULTAR_PERGUNTA';
    const ahead = (index + step * 7) % QUESTIONS;
    const target =
      action === 'MOSTRAR_SECAO' ? sectionId(Math.floor(ahead / QUESTIONS_PER_SECTION)) : questionId(ahead);
    return rule(
      action,
      target,
      isChoice
        ? { opcao_origem_id: optionId(index, step) }
        : { tipo_condicao: 'NUMERICO', operador_comparacao: 'GTE', valor_comparacao: 2.5 },
    );
  });
  const id = questionId(index);
  return question(id, {
    ...frozen(id),
    tipo_pergunta_codigo: isChoice ? 'ESCOLHA_UNICA' : 'NOTA',
    obrigatoria: true,
    pontua: true,
    options: isChoice ? options : [],
    rules,
  });
}

function buildForm(): FormSnapshot {
  const sections = Array.from({ length: QUESTIONS / QUESTIONS_PER_SECTION }, (_, index) => {
    const first = index * QUESTIONS_PER_SECTION;
    const questions = Array.from({ length: QUESTIONS_PER_SECTION }, (_, place) =>
      buildQuestion(first + place),
    );
    const id = sectionId(index);
    return section(id, questions, frozen(id));
  });
  // as it comes from the server or the vault
  return JSON.parse(JSON.stringify(form(...sections)));
}

export async function run() {
  const snapshot = buildForm();
  const structure = {
    execution: { status: 'EM_ANDAMENTO' as const, formulario_snapshot: snapshot },
    sections: snapshot.secoes,
  };
  const answers = snapshot.secoes
    .flatMap(({ questions }) => questions)
    .map(({ id, options }, index): AnswerPayload => {
      const chosen = options[index % 4];
      return chosen ? { pergunta_id: id, opcao_id: chosen.id } : { pergunta_id: id, valor_numero: index % 5 };
    });
  const answerIndex = new Map(answers.map((answer) => [answer.pergunta_id, answer]));

  const [first = 0, ...later] = await timesOf(ROUNDS, () => {
    evaluateRulesForAnswers(snapshot, answerIndex);
    computeScoreSummary(snapshot, answers);
    if (offlineProtocolFor(structure) !== 2) throw new Error('The form to measure cannot be filled offline.');
  });
  return [
    {
      name: 'Rules, score and readiness of 500 questions with 1,000 rules (under 16 ms)',
      value: `${median(later).toFixed(1)} ms, at worst ${Math.max(...later).toFixed(1)} ms, the first time ${first.toFixed(1)} ms`,
    },
  ];
}
