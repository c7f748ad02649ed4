/*
 * Freezes a changed form from the sample data and reads the snapshot back with the client's own
 * parser, so it also shows that the client can parse the result.
 */
import { expect, it } from 'vitest';
import { parseFormSnapshot } from '../../../../src/form/records/formRecords';
import { getPortalByName } from '../../data/backendData';
import { SUPERMARKETS } from '../../sample/portals';
import { createSampleData } from '../../sample/sampleData';
import { getFrozenForm } from './frozenForms';

// The form is changed in memory first, because getFrozenForm reads its state when it is called.
it('a new execution’s copy of the form omits inactive questions, and the rules that lead to them', async () => {
  const data = await createSampleData('normal', Date.now());
  const forms = [...getPortalByName(data, SUPERMARKETS).formularios.values()];
  const form = forms.find(({ codigo }) => codigo === 'PADRAO-LOJA');
  const [front, produce, , queues] = form?.secoes ?? [];
  const [, isClean, photo] = front?.questions ?? [];
  if (!form || !produce || !queues || !isClean || !photo) throw new Error('The sample form has changed.');

  // Without this, a snapshot that the sample data may already hold would be returned, and the
  // changes below would have no effect.
  form.congelado = null;
  photo.ativa = false;
  // Sections are sorted by ordem, so this should move the section to the front.
  produce.ordem = 0;
  let id = 0;
  // A counter in place of random ids makes them unique and predictable.
  const { snapshot } = getFrozenForm(form, '2025-03-05T12:00:00.000Z', () => `new ${++id}`);
  const { secoes } = parseFormSnapshot(snapshot);
  const questions = secoes.flatMap((section) => section.questions);
  const rules = questions.flatMap((question) => question.rules);
  const showsQueues = rules.find(({ secao_destino_id }) => secao_destino_id === queues.id);
  expect(secoes[0]).toMatchObject({ id: produce.id, id_original: produce.id });
  expect(questions.map((question) => question.id)).not.toContain(photo.id);
  // both rules of this question lead to the inactive photo question; the two rules about the checkouts remain
  expect(isClean.rules).toHaveLength(2);
  expect(rules).toHaveLength(2);
  expect(showsQueues).toMatchObject({
    secao_destino_snapshot_id: secoes.find((section) => section.id === queues.id)?.snapshot_id,
  });
});
