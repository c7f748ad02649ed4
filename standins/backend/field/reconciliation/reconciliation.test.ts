/*
 * Plays one conflict from the preparation to the receipt: a baseline is stored, phone and server
 * then answer differently, and the worker's decisions are applied. Requests with an outdated plan,
 * without decisions and without permission must fail and leave the record untouched. Then the
 * permission is granted, the merge goes through, and both the same request and the plain package
 * are sent again. The steps build on each other, so their order can't be changed.
 */
import { randomUUID } from 'node:crypto';
import { expect, it } from 'vitest';
import type { AnswerPayload } from '../../../../src/form/records/executionRecords';
import { getPortalByName } from '../../data/backendData';
import { SUPERMARKETS } from '../../sample/portals';
import { getQuestionByTitle, TestWorker } from '../testWorker';

interface Plan {
  current_revision: string;
  plan_digest: string;
  rows: { question_id: string; classification: string }[];
}

it('merges conflicting answers only with current, complete and permitted decisions', async () => {
  const worker = await TestWorker.start();
  const work = await worker.ready('Anotação de visita');
  const portal = getPortalByName(worker.server.backend.data, SUPERMARKETS);
  // The backend's own object, not a copy, so the checks below see each change that a call makes.
  const { record } = portal.execucoes.get(work.item.id) ?? expect.fail();
  const path = `/execucoes/${record.id}` as const;
  const note = (titulo: string, valor_texto: string): AnswerPayload => ({
    pergunta_id: getQuestionByTitle(work.form, titulo).id,
    valor_texto,
  });
  const answer = (payload: AnswerPayload) => worker.call(`POST ${path}/respostas`, payload);
  const subject = note('Assunto principal', 'Escala');

  // Taken before the server has the answers below, so that they count as changes made since the
  // preparation.
  const { data: baseline } = await worker.call<{ baseline_id: string }>(
    `POST ${path}/reconciliacao/preparacao`,
    { preparation_id: randomUUID() },
  );
  const answers = [note('Com quem você falou?', 'Gerente'), subject];
  // The analysis reads only version 1, which has no files.
  const { media_items: _, ...packet } = worker.request(work, { answers }).original_package;
  const original_package = { ...packet, version: 1 };
  const analysis = { baseline_id: baseline.baseline_id, original_package };
  const analyse = async () => (await worker.call<Plan>(`POST ${path}/reconciliacao/analise`, analysis)).data;
  const buildResolution = ({ current_revision, plan_digest }: Plan, decisions: object[]) => ({
    operation_id: randomUUID(),
    analysis,
    expected_server_revision: current_revision,
    expected_plan_digest: plan_digest,
    finish: true,
    decisions,
  });
  const apply = (body: object) => worker.call(`POST ${path}/reconciliacao/aplicar`, body);
  const decisions = [{ question_id: subject.pergunta_id, decision: 'USE_LOCAL' }];

  // The phone answers this question with 'Escala', so it diverges.
  await answer(note('Assunto principal', 'Preços'));
  const outdated = await analyse();
  // A question that the phone leaves alone. It needs no decision, but changes the revision, and
  // with it makes the first plan outdated.
  await answer(note('Próximo passo', 'Ligar'));
  const plan = await analyse();
  // A clone, because record itself would change along with the backend and always equal itself.
  const before = structuredClone(record);
  expect(await apply(buildResolution(outdated, decisions))).toMatchObject({
    code: 'RECONCILIATION_PLAN_STALE',
  });
  expect(await apply(buildResolution(plan, []))).toMatchObject({ code: 'RECONCILIATION_RESPONSE_DIVERGENT' });
  // Permission is checked last, so 403 shows that plan and decisions were accepted.
  expect(await apply(buildResolution(plan, decisions))).toMatchObject({ status: 403 });
  expect(record).toEqual(before);

  // The plan from before this change is still valid, as its digest leaves out the capabilities.
  for (const { permissoes } of portal.perfis.values()) permissoes.push('EXECUCOES_RECONCILIAR');
  const resolution = buildResolution(plan, decisions);
  const applied = await apply(resolution);
  expect(record.status).toBe('FINALIZADA');
  // 'Escala' was decided for the phone, 'Gerente' is only on the phone, and 'Ligar' only on the
  // server. 'Preços' is replaced.
  expect(record.respostas.map(({ valor_texto }) => valor_texto).sort()).toEqual([
    'Escala',
    'Gerente',
    'Ligar',
  ]);
  // The identical body, with the same operation_id, gets the stored receipt and not a second
  // merge.
  expect((await apply(resolution)).data).toEqual(applied.data);
  // phones may have lost the response, and send the package as a whole again
  const repeated = await worker.call(`POST ${path}/sincronizacao-local`, original_package);
  // The merge has also stored a plain receipt under the package_id, so the package is confirmed
  // although the execution is finished.
  expect(repeated.data).toMatchObject({ state: 'CONFIRMED', package_id: packet.package_id });
});
