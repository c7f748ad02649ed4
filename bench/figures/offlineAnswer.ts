/** Time to store an answer offline. The user types on meanwhile, so it must fit into one frame, even in a long form. */
import { question } from '../../src/form/testForm';
import { planExecutionPreparation } from '../../src/offline/localFirst/store/preparing/preparationPlan';
import {
  bindingOf,
  buildDelivery,
  formOf,
  identity,
  openPhone,
  uuid,
} from '../../src/offline/localFirst/testWork';
import { measureRounds } from '../timing';

const QUESTIONS = 500;
const ROUNDS = 1_000;

export async function run() {
  const ids = Array.from({ length: QUESTIONS }, (_, index) => uuid(index + 1));
  const snapshot = formOf(...ids.map((id) => question(id, { tipo_pergunta_codigo: 'TEXTO_LONGO' })));
  // Questions take the numbers 1 to 500, so 1,000 gives the execution an id that none of them has.
  const executionId = uuid(1_000);
  const { store } = await openPhone();
  const input = { ...identity, ...(await bindingOf(executionId, snapshot)) };
  // The form is prepared once, before the measured rounds, so their times cover `save` alone and
  // not the building of 500 questions.
  await store.prepare(
    executionId,
    await planExecutionPreparation(input, await buildDelivery({ id: executionId, snapshot })),
  );

  let saved = 0;
  const times = await measureRounds(ROUNDS, () => {
    // Counting up gives each round a new text and the next question, so no round stores the same
    // answer again. Round 1 answers `ids[1]`, round 500 wraps round to `ids[0]`, and 1,000 rounds
    // reach each question twice.
    saved += 1;
    const answer = { pergunta_id: ids[saved % QUESTIONS] ?? '', valor_texto: `Extintor vencido ${saved}.` };
    return store.save(executionId, answer, { trackActive: true });
  });
  // With 1,000 sorted times the index is 950, so 950 rounds were at least as fast as the reported
  // one.
  const slow = times.toSorted((a, b) => a - b)[Math.floor(ROUNDS * 0.95)] ?? 0;
  return [
    {
      name: 'One answer stored offline, 500 questions (19 of 20 are shorter; at most 16.7)',
      value: `${slow.toFixed(1)} ms`,
    },
  ];
}
