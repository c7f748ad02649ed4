/** Time for the rules, score and offline check that the runner repeats on every keystroke, in a large form. */
import { offlineProtocolFor } from '../../src/form/offlineEligibility';
import type { AnswerPayload } from '../../src/form/records/executionRecords';
import { evaluateRulesForAnswers } from '../../src/form/rules/evaluation';
import { computeScoreSummary } from '../../src/form/scores/scoring';
import { buildLargeForm } from '../largeForm';
import { measureRounds, median } from '../timing';

const ROUNDS = 200;

export async function run() {
  const snapshot = buildLargeForm();
  const structure = {
    execution: { status: 'EM_ANDAMENTO' as const, formulario_snapshot: snapshot },
    sections: snapshot.secoes,
  };
  const answers = snapshot.secoes
    .flatMap(({ questions }) => questions)
    .map(({ id, options }, index): AnswerPayload => {
      // Spreads the choices over the first four options: question 6 takes the third, as 6 % 4 = 2.
      // Where there is no such option the answer is a number, such as 2 for question 7.
      const chosen = options[index % 4];
      return chosen ? { pergunta_id: id, opcao_id: chosen.id } : { pergunta_id: id, valor_numero: index % 5 };
    });
  // The same answers by question id, for the rules; the score takes the list. Built once, outside
  // the measured rounds.
  const answerIndex = new Map(answers.map((answer) => [answer.pergunta_id, answer]));

  // The first round runs code that isn't optimized yet, so it is reported apart and kept out of
  // the median and the worst of the other 199.
  const [first = 0, ...later] = await measureRounds(ROUNDS, () => {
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
