/*
 * Causes events through ordinary requests and then reads them back through the audit routes. The
 * first test checks order, outcome and that secrets stay out of the details; the second checks
 * whose events a caller may see. Each test starts its own server, because the expected events are
 * counted from the newest.
 */
import { expect, it } from 'vitest';
import type { AuditEvent } from '../../../../src/client/records/audit';
import { getPortalByName } from '../../data/backendData';
import { SAMPLE_PASSWORD } from '../../sample/people/roster';
import { startTestServer, type TestServer } from '../../testing/testServer';

/**
 * Asks for five events. A further query is appended as it is, so it must begin with an ampersand.
 */
const newestFor = async ({ call }: TestServer, as: Awaited<ReturnType<TestServer['signIn']>>, query = '') =>
  (await call<AuditEvent[]>(`GET /auditoria/eventos?limite=5${query}`, { as })).data;

it('the audit trail contains successful and failed sign-ins and changes, but no passwords', async () => {
  const server = await startTestServer();
  const { call, signIn, backend } = server;
  await call('POST /auth/login', { body: { email: 'beatriz@sabia.example', senha: 'Segredo-9' } });
  const admin = await signIn('beatriz@sabia.example');
  const reader = await signIn('sonia@sabia.example');
  const [target = ''] = getPortalByName(backend.data, 'Mercados Sabiá').alvos.keys();
  // This user may not delete the target. The refused attempt must be recorded all the same, as a
  // failure.
  await call(`DELETE /alvos/${target}`, { as: reader });
  // Reading the trail must leave no event: the refused deletion is still expected as the newest
  // one below.
  await call('GET /auditoria/eventos', { as: admin });

  const events = await newestFor(server, admin);
  // Newest first, so this is the reverse of the requests above.
  expect(events.slice(0, 4)).toMatchObject([
    { acao: 'EXCLUIR', entidade: 'ALVO', usuario_nome: 'Sônia Marques', sucesso: false },
    { acao: 'LOGIN', usuario_nome: 'Sônia Marques', sucesso: true },
    { acao: 'LOGIN', usuario_nome: 'Beatriz Andrade', sucesso: true },
    { acao: 'LOGIN', usuario_nome: 'Beatriz Andrade', sucesso: false },
  ]);
  const details = events.map(({ id }) => call(`GET /auditoria/eventos/${id}`, { as: admin }));
  const told = JSON.stringify(await Promise.all(details));
  // The field's name must be present. Otherwise the next check would also pass if the details had
  // recorded nothing of the sign-in.
  expect(told).toContain('senha');
  // Covers the wrong password, the right one and the token that the sign-in handed out.
  expect(told).not.toMatch(new RegExp(`Segredo-9|${SAMPLE_PASSWORD}|${admin.refresh_token}`));
});

it('administrators see only events of their own Portal, platform owners also those of others', async () => {
  const server = await startTestServer();
  const { call, signIn, backend } = server;
  const other = getPortalByName(backend.data, 'Ipê Manutenção Predial').id;
  const admin = await signIn('beatriz@sabia.example');
  const owner = await signIn('helena@tovalin.example', 'Mercados Sabiá');
  // The administrator's filter for the other Portal has no effect: all five events are still of
  // the own Portal.
  expect(await newestFor(server, admin, `&empresa_id=${other}`)).toMatchObject(
    Array(5).fill({ empresa_nome: 'Mercados Sabiá' }),
  );
  const [foreign] = await newestFor(server, owner, `&empresa_id=${other}`);
  expect(foreign).toMatchObject({ empresa_nome: 'Ipê Manutenção Predial' });
  // The answer is the same as for an event that doesn't exist, so it doesn't reveal that the id is
  // in use elsewhere.
  expect(await call(`GET /auditoria/eventos/${foreign?.id}`, { as: admin })).toMatchObject({ status: 404 });
});
