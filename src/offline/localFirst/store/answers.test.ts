/*
 * Checks the count of answered questions after an answer is cleared, and with stored records whose
 * `answered` is null. Each test prepares a form of two questions, a text and a number, on a fresh
 * phone. It then saves through the store and compares the count in the head with what the answers
 * hold.
 */
import { expect, test } from 'vitest';
import type { FormQuestion } from '../../../form/records/formRecords';
import { bindingOf, buildDelivery, formOf, identity, openPhone, sampleQuestions, uuid } from '../testWork';
import { planExecutionPreparation } from './preparing/preparationPlan';

const id = uuid(100);
/** A number question from an old form snapshot, in which `permite_observacao` is missing or null. */
const number = (permite_observacao?: null) =>
  ({ ...sampleQuestions.number, permite_observacao }) as object as FormQuestion;

async function openForm(question: FormQuestion) {
  const phone = await openPhone();
  // The text question comes along so that one answer stays filled while the number changes: a
  // wrong count then can't pass as 0. The package and the binding both come from this snapshot.
  const snapshot = formOf(sampleQuestions.text, question);
  const delivered = await buildDelivery({ snapshot });
  const input = { ...identity, ...(await bindingOf(id, snapshot)) };
  await phone.store.prepare(id, await planExecutionPreparation(input, delivered));
  return phone;
}

test.each([
  ['missing', number()],
  ['null', number(null)],
])('an answer can be cleared even if an old form’s setting for comments is %s', async (_, question) => {
  const { store } = await openForm(question);
  await store.save(id, { pergunta_id: sampleQuestions.text.id, valor_texto: 'ok' });
  // Saving 7 raises the count from 1 to 2, and saving null lowers it to 1 again.
  for (const valor_numero of [7, null]) await store.save(id, { pergunta_id: question.id, valor_numero });
  const records = await store.read(id);
  expect(records?.head.answered).toBe(1);
  expect(records?.answers.map(({ answered }) => answered)).toEqual([true, false]);
});

test('doesn’t count a cleared answer from a former app version as answered', async () => {
  const { store, records } = await openForm(number());
  await store.save(id, { pergunta_id: sampleQuestions.text.id, valor_texto: 'ok' });
  await records(id, async (tx) => {
    const head = await tx.readExecutionHead();
    const answer = await tx.readAnswer(head, sampleQuestions.number.id);
    // Written directly, as `save` would store a number and a boolean here.
    tx.put(tx.keys.head, { ...head, answered: null });
    tx.put(tx.keys.answer(sampleQuestions.number.id), { ...answer, answered: null });
  });
  expect(await store.batchProgress(id, [id])).toMatchObject({ [id]: { answered: 1, total: 2 } });
  await store.save(id, { pergunta_id: sampleQuestions.number.id, valor_numero: 7 });
  // The 2 shows that `save` began with a restored count of 1. Null counts as 0 in its sum, which
  // would give 0 + 1 - 0 = 1.
  expect((await store.read(id))?.head.answered).toBe(2);
  expect(await store.finalize(id)).toMatchObject({ answered: 2 });
});
