/*
 * Checks that a question asking for a file or a signature counts as answered only while it holds
 * media of its own type, whatever photos accompany it. One execution is prepared in a store opened
 * with `openPhone`; then media are saved and removed, and the store's count of answered questions
 * is compared after each step.
 */
import { expect, test } from 'vitest';
import type { MediaType } from '../../../form/records/uploadRecords';
import { bindingOf, buildDelivery, formOf, identity, openPhone, sampleQuestions, uuid } from '../testWork';
import { planExecutionPreparation } from './preparing/preparationPlan';

const TYPE: Record<MediaType, string> = {
  FOTO: 'image/jpeg',
  ARQUIVO: 'application/pdf',
  ASSINATURA: 'image/png',
};
const NAME: Record<MediaType, string> = { FOTO: 'foto.jpg', ARQUIVO: 'plano.pdf', ASSINATURA: 'a.png' };

test.each([
  ['a file', { ...sampleQuestions.file, exige_foto: true, maximo_arquivos: 1 }, 'ARQUIVO'],
  ['a signature', { ...sampleQuestions.signature, exige_foto: true }, 'ASSINATURA'],
] as const)('doesn’t count photos as the answer if a question asks for %s', async (_, question, own) => {
  const { store } = await openPhone();
  const id = uuid(100);
  const snapshot = formOf(question);
  const binding = await bindingOf(id, snapshot);
  const planned = await planExecutionPreparation(
    { ...identity, ...binding },
    await buildDelivery({ id, snapshot }),
  );
  await store.prepare(id, planned);
  let count = 0;
  const keep = async (tipo: MediaType) => {
    // Fresh ids make each save a new attachment: `saveMediaAttachment` takes a repeated
    // `client_upload_id` for a file that is already stored and adds nothing.
    count += 1;
    const item = {
      media_id: uuid(500 + count),
      client_upload_id: uuid(600 + count),
      question_id: question.id,
      tipo,
      name: NAME[tipo],
      mime: TYPE[tipo],
      size: 10,
      sha256: 'a'.repeat(64),
      captured_at: null,
    };
    const { items, answered } = await store.saveMediaAttachment(id, {
      questionId: question.id,
      item,
      hasPreview: false,
    });
    return [answered, ...items.map((held) => held.tipo)];
  };
  expect(await keep('FOTO')).toEqual([0, 'FOTO']);
  expect(await keep(own)).toEqual([1, 'FOTO', own]);
  expect(await keep('FOTO')).toEqual([1, 'FOTO', own, 'FOTO']);
  // This is the second item saved, the only one of the question's own type. Two photos remain, but
  // the count falls from 1 to 0.
  const mediaId = uuid(502);
  const removed = await store.removeMediaAttachment(id, { questionId: question.id, mediaId });
  expect(removed).toMatchObject({ removed: true, answered: 0 });
});
