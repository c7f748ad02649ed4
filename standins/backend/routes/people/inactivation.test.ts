/*
 * Checks when a user can be deactivated and what the report on their remaining duties tells an
 * administrator. The shared setup starts a server and returns functions that read the report and
 * attempt the deactivation. The tests change the stored data directly, then compare both answers,
 * since the report should predict whether the attempt succeeds. They also cover long lists that
 * are read in pages, and details that some readers may not see.
 */
import { expect, it } from 'vitest';
import type { InactivationReport } from '../../../../src/client/records/people/inactivation';
import { getAccountByEmail, getPortalByName } from '../../data/backendData';
import { currentResponsibleLinks } from '../../data/targets';
import { buildFollowUpAction, getFormByCode } from '../../sample/forms/maintenance';
import { SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

/**
 * The first address is the user to be deactivated, the second the administrator who asks. Each
 * call starts its own server, so changes to the data don't reach other tests.
 */
async function leaving(email: string, administrator = 'beatriz@sabia.example') {
  const { backend, call, signIn } = await startTestServer();
  const portal = getPortalByName(backend.data, SUPERMARKETS);
  const person = getAccountByEmail(backend.data, email);
  const as = await signIn(administrator);
  const report = async (query = '') => {
    const path = `GET /usuarios/${person.id}/dependencias-inativacao${query}` as const;
    return (await call<InactivationReport>(path, { as })).data;
  };
  const inactivate = () => call(`PATCH /usuarios/${person.id}/status`, { as, body: { ativo: false } });
  return { backend, call, signIn, as, portal, person, report, inactivate };
}

it('refuses to deactivate a user who still has executions, targets or a team', async () => {
  const { backend, call, signIn, as, portal, person, report, inactivate } =
    await leaving('joao@sabia.example');
  // Signs the user in beforehand, so that the end of the test can show that deactivation ends a
  // running session.
  const session = await signIn(person.email);
  const { pode_inativar, dependencias } = await report();
  expect(pode_inativar).toBe(false);
  expect(dependencias.estrutura).toEqual({ bloqueadora: true, quantidade: 1 });
  expect(dependencias.execucoes.por_estado.PENDENTE.bloqueadora).toBe(true);
  expect(await inactivate()).toMatchObject({ status: 409 });
  const user = { codigo_identificacao: '1', nome: 'João', email: person.email, telefone: null, ativo: false };
  // The general edit route could switch the user off as well, so it must refuse for the same
  // reasons. The unchanged name below shows that nothing of the refused edit was saved.
  expect(await call(`PUT /usuarios/${person.id}`, { as, body: user })).toMatchObject({ status: 409 });
  expect(person.nome).toBe('João Batista Ferreira');

  const successor = getAccountByEmail(backend.data, 'diego@sabia.example').id;
  // From here on, the duties are removed one kind at a time: executions and targets go to a
  // successor, then the user leaves the team.
  for (const { record } of portal.execucoes.values()) {
    if (record.usuario_id === person.id) record.usuario_id = successor;
  }
  for (const link of [...portal.alvos.values()].flatMap(currentResponsibleLinks)) {
    if (link.usuario_id === person.id) link.usuario_id = successor;
  }
  // If the sample user had no team, the id would be undefined and the report below would still
  // have to allow deactivation.
  const team = person.vinculos[0]?.equipes[0]?.equipe_id;
  await call(`DELETE /usuarios/${person.id}/equipes/${team}`, { as });
  expect(await report()).toMatchObject({ pode_inativar: true });
  expect((await inactivate()).status).toBeLessThan(300);
  // The session opened at the start no longer works.
  expect(await call('GET /auth/me', { as: session })).toMatchObject({ status: 401 });
});

it('lists the automations that still assign work to a user whom an administrator wants to deactivate', async () => {
  const { portal, person, report } = await leaving('sonia@sabia.example');
  const [audit, repair] = [getFormByCode(portal, 'CONFERENCIA'), getFormByCode(portal, 'MANUTENCAO')];
  const designated = { designado_regra: 'USUARIO_ESPECIFICO', designado_usuario_id: person.id } as const;
  // Seven actions are two more than the five that the report lists at once, so the test reaches
  // the remainder and the second page.
  const actions = Array.from({ length: 7 }, (_, index) =>
    buildFollowUpAction(`a${index}`, repair, designated),
  );
  audit.automacao = { id: 'automation', ativa: true, acoes: actions };
  // the automation of the repair form leads to the next stage of a process
  for (const action of repair.automacao?.acoes ?? []) Object.assign(action, designated);

  const { pode_inativar, dependencias } = await report();
  expect(pode_inativar).toBe(false);
  // The quantity counts all seven, and 7 - 5 = 2 references are left to load.
  expect(dependencias.automacoes_formularios).toMatchObject({ quantidade: 7, referencias_restantes: 2 });
  expect(dependencias.automacoes_formularios.referencias).toHaveLength(5);
  // An assignment that leads to the next stage of a process is reported here and not among the
  // form automations, so the count of seven above doesn't include it.
  expect(dependencias.processos_planejados.referencias).toMatchObject([
    { formulario_codigo: 'MANUTENCAO', formulario_destino_codigo: 'CONFERENCIA' },
  ]);
  // Starts after the five references already shown. The limit of 25 is larger than the rest, so
  // this is the last page.
  const more = '?referencias_origem=AUTOMACOES_FORMULARIOS&referencias_offset=5&referencias_limite=25';
  const { referencias_pagina } = await report(more);
  expect(referencias_pagina).toMatchObject({ offset: 5, tem_mais: false });
  expect(referencias_pagina?.referencias).toHaveLength(2);

  // An automation that is switched off assigns no work, so it stops blocking while its actions are
  // still stored.
  audit.automacao.ativa = false;
  expect((await report()).dependencias.automacoes_formularios.bloqueadora).toBe(false);
});

it('says that targets prevent a user’s deactivation, but hides which ones from readers without permission', async () => {
  const { report } = await leaving('joao@sabia.example', 'marcia@sabia.example');
  const { pendencias_restritas, dependencias } = await report();
  expect(pendencias_restritas).toBe(true);
  // The exact match matters: there is no quantity, but the reader still learns that targets stand
  // in the way. The team below is shown with its count, as only the targets are restricted.
  expect(dependencias.alvos).toEqual({ bloqueadora: true, detalhes_restritos: true });
  expect(dependencias.estrutura).toEqual({ bloqueadora: true, quantidade: 1 });
});

it('refuses to deactivate the last administrator of a Portal', async () => {
  // a support user has the administrators' profile in this Portal, too, but doesn't count
  const { report, inactivate } = await leaving('beatriz@sabia.example');
  // Beatriz is both the administrator who asks and the user to be deactivated. The report already
  // says no, and the attempt names the reason with a code of its own.
  expect(await report()).toMatchObject({ pode_inativar: false });
  expect(await inactivate()).toMatchObject({ status: 409, code: 'LAST_PORTAL_ADMIN' });
});
