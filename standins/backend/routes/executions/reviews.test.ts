/*
 * Follows one open review from the first remark to its transfer to a colleague. The steps build on
 * each other: the remarks start the analysis, and the transfer then makes the reviewer named in
 * the request outdated.
 */
import { expect, it } from 'vitest';
import type { SessionRecord } from '../../../../src/client/records/account';
import { getPortalByName } from '../../data/backendData';
import { SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

interface Reviewer {
  id: string;
  nome: string;
  tipo_movimentacao: string | null;
}

it('a reviewer can change a remark on an answer, and can hand the review to a colleague only once', async () => {
  const { backend, call, signIn } = await startTestServer();
  const [reviewer, submitter] = [await signIn('patricia@sabia.example'), await signIn('joao@sabia.example')];
  // The review must still be PENDENTE, as the test later expects the remarks to have moved it to
  // EM_ANALISE.
  const waiting = [...getPortalByName(backend.data, SUPERMARKETS).execucoes.values()].find(
    ({ revisao }) => revisao?.status === 'PENDENTE' && revisao.revisor_usuario_id === reviewer.user.id,
  );
  if (!waiting?.revisao) throw new Error('The sample has open reviews.');
  const { revisao, record } = waiting;
  const path = `/execucoes/revisoes/${revisao.id}` as const;
  const observe = (observacao: string, as: SessionRecord) =>
    call(`PUT ${path}/observacoes/${record.respostas[0]?.pergunta_id}`, { as, body: { observacao } });

  expect(await observe('Falta a data', submitter)).toMatchObject({ status: 403 });
  await observe('Falta a data', reviewer);
  // Goes to the same question as the remark before, so the list below must hold one entry with the
  // newer text.
  await observe('Falta o horário', reviewer);
  expect((await call(`GET ${path}`, { as: reviewer })).data).toMatchObject({
    status: 'EM_ANALISE',
    observacoes: [{ rodada: 1, observacao: 'Falta o horário' }],
  });

  const { data: reviewers } = await call<Reviewer[]>(`GET ${path}/revisores-disponiveis`, { as: reviewer });
  // The first entry is the reviewer in person, offered as an escalation. That is why the transfer
  // below picks the second entry.
  expect(reviewers[0]).toMatchObject({ id: reviewer.user.id, tipo_movimentacao: 'ESCALONAMENTO' });
  expect(reviewers.map(({ id }) => id)).not.toContain(revisao.submetedor_efetivo_usuario_id);
  const give = () =>
    call(`PATCH ${path}/reatribuir`, {
      as: reviewer,
      body: { revisor_usuario_id: reviewers[1]?.id, revisor_atual_id: reviewer.user.id },
    });
  expect(await give()).toMatchObject({ status: 204 });
  // The repeated request still names the first reviewer as the current one, which stopped being
  // true with the first transfer.
  expect(await give()).toMatchObject({ status: 409 });
});
