/*
 * Exercises the routes for a form's completion automation and for its visibility through a
 * signed-in test server. Each test calls startWithForms, which starts a server and returns its
 * helpers along with closures bound to one source form, one destination form and one session. A
 * test typically builds actions with order, sends them through save or call, and compares the
 * answer with a later read or with the options route. Some tests also look up accounts or forms
 * directly in the backend's data, mostly to get ids for the requests.
 */
import { randomUUID } from 'node:crypto';
import { expect, it } from 'vitest';
import type { AutomationOptions } from '../../../../src/form/authoring/automationOptions';
import type { AutomationAction, FormAutomation } from '../../../../src/form/authoring/automationRecords';
import type {
  FormRecord,
  FormVisibility,
  VisibilityUserOption,
} from '../../../../src/form/authoring/records';
import { getAccountByEmail, getPortalByName } from '../../data/backendData';
import { SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

/**
 * The source form is PADRAO-LOJA and the destination is VISITA, both looked up by codigo in the
 * SUPERMARKETS portal. The returned object spreads the server first, so tests can destructure
 * call, backend and the closures from one place.
 */
async function startWithForms() {
  const server = await startTestServer();
  const as = await server.signIn('thiago@sabia.example');
  const portal = getPortalByName(server.backend.data, SUPERMARKETS);
  const idOf = (code: string) =>
    [...portal.formularios.values()].find(({ codigo }) => codigo === code)?.id ?? '';
  const [form, destination] = [idOf('PADRAO-LOJA'), idOf('VISITA')];
  const path = `/formularios/${form}` as const;
  const options = async () =>
    (await server.call<AutomationOptions>('GET /formularios/automacoes/opcoes', { as })).data;
  const restrict = (id: string, body: object) =>
    server.call<FormVisibility>(`PUT /formularios/${id}/visibilidade`, { as, body });
  const save = (acoes: object[]) =>
    server.call<FormAutomation>(`PUT ${path}/automacao-conclusao`, { as, body: { ativa: true, acoes } });
  // Builds an action that is accepted as it stands. Each call gets a new id, and details are
  // spread last, so a test overrides just the members it is about, for example order({
  // programacao_modo: 'APOS_PERIODO' }).
  const order = (details: Partial<AutomationAction> = {}) => ({
    id: randomUUID(),
    tipo: 'CRIAR_EXECUCAO',
    ativa: true,
    programacao_modo: 'DATA_ATUAL',
    formulario_destino_id: destination,
    designado_regra: 'MESMO_DESIGNADO_ORIGEM',
    ...details,
  });
  return { ...server, as, portal, form, destination, path, options, restrict, save, order };
}

it('a form’s automation is returned exactly as it was saved, and is empty before the first save', async () => {
  const { call, as, path, save, order, portal } = await startWithForms();
  const read = async () => (await call<FormAutomation>(`GET ${path}/automacao-conclusao`, { as })).data;
  // A form whose automation was never saved still answers with a complete object, inactive and
  // without actions, so callers need no null check.
  expect(await read()).toEqual({ ativa: false, acoes: [] });
  // The keys of a Map come in insertion order, so this takes the id of the first classification in
  // the portal.
  const [classificacao_id] = portal.classificacoes.keys();
  const condicao = { fonte: 'PONTUACAO_FINAL', operador: 'LT', valor_numero: 5 };
  // The two actions cover both kinds: an inactive one that assigns a classification, and a
  // conditional one that creates an execution two days later.
  const sent = [
    {
      id: randomUUID(),
      tipo: 'ASSOCIAR_CLASSIFICACAO',
      ativa: false,
      programacao_modo: 'DATA_ATUAL',
      classificacao_id,
    },
    {
      ...order(),
      condicao,
      programacao_modo: 'APOS_PERIODO',
      programacao_quantidade: 2,
      programacao_unidade: 'DIAS',
    },
  ];
  const { data: saved } = await save(sent);
  // The match is partial because the server may add members to an action, such as the designated
  // user's name. The first action is compared in full on the next line, so nothing may be added to
  // that kind.
  expect(saved.acoes).toMatchObject(sent);
  expect(saved.acoes[0]).toEqual(sent[0]);
  expect(await read()).toEqual(saved);
  // Sending the server's own answer back must change nothing, so members it added have to be
  // accepted as input too.
  expect((await save(saved.acoes)).data).toEqual(saved);
});

it('accepts the automations of all sample forms if they are saved unchanged', async () => {
  const { call, as, portal } = await startWithForms();
  const automated = [...portal.formularios.values()].filter(({ automacao }) => automacao);
  // Without this check the loop below would pass without testing anything if no sample form had an
  // automation.
  expect(automated).not.toHaveLength(0);
  for (const { id } of automated) {
    const path = `/formularios/${id}/automacao-conclusao` as const;
    const { data } = await call<FormAutomation>(`GET ${path}`, { as });
    expect(await call(`PUT ${path}`, { as, body: data })).toMatchObject({ data });
  }
});

it('refuses automatic actions with an unsuitable form, user or schedule', async () => {
  const { backend, form, destination, restrict, save, order } = await startWithForms();
  const [joao, sonia] = ['joao', 'sonia'].map(
    (name) => getAccountByEmail(backend.data, `${name}@sabia.example`).id,
  );
  // With the destination limited to joao, the cases below can tell an allowed user from one who
  // may not fill the form.
  await restrict(destination, {
    visibilidade_tipo: 'USUARIOS_ESPECIFICOS',
    equipe_ids: [],
    usuario_ids: [joao],
  });
  const named = { designado_regra: 'USUARIO_ESPECIFICO' as const };
  // Each entry spoils an otherwise valid order, so the refusal must come from that entry. In turn
  // they are the form itself as destination, an unknown form, a user outside the destination's
  // visibility, a return to the previous task, a convergence without a group, and a delay of 0
  // days.
  const refused: Partial<AutomationAction>[] = [
    { formulario_destino_id: form },
    { formulario_destino_id: randomUUID() },
    { ...named, designado_usuario_id: sonia },
    { retornar_tarefa_anterior: true },
    { aguardar_convergencia: true },
    { programacao_modo: 'APOS_PERIODO', programacao_quantidade: 0, programacao_unidade: 'DIAS' },
  ];
  for (const details of refused) {
    // The serialized details serve as the failure message, since a bare status mismatch would not
    // show which case failed.
    expect(await save([order(details)]), JSON.stringify(details)).toMatchObject({ status: 422 });
  }
  // The same rule with joao is accepted, which shows that the earlier refusal of sonia was about
  // the user and not about the rule. The answer also carries the user's name, which the request
  // did not contain.
  const { data } = await save([order({ ...named, designado_usuario_id: joao })]);
  expect(data.acoes[0]).toMatchObject({ designado_usuario_nome: 'João Batista Ferreira' });
});

it('automations of two forms that name the same group of tasks join one group instead of creating two', async () => {
  const { call, as, form, destination, portal, save, order, options } = await startWithForms();
  const waiting = { aguardar_convergencia: true, convergencia_grupo_nome: 'Fechamento' };
  const { data: first } = await save([order(waiting)]);
  // The request gave just a name for the group; the id comes from the server and is compared with
  // the second form's answer below.
  const group = first.acoes[0]?.convergencia_grupo_id;
  // Picks a third form, because the source form already holds the first automation and the
  // destination is the target of both.
  const other = [...portal.formularios.keys()].find((id) => id !== form && id !== destination);
  // The second automation repeats the group name and lists the first form as a participant,
  // without sending the group's id.
  const { data: second } = await call<FormAutomation>(`PUT /formularios/${other}/automacao-conclusao`, {
    as,
    body: { ativa: true, acoes: [order({ ...waiting, convergencia_participante_formulario_ids: [form] })] },
  });
  // The saving form comes first among the participants although the request named just the other
  // one, so the server adds it itself.
  expect(second.acoes[0]).toMatchObject({
    convergencia_grupo_id: group,
    convergencia_participante_formulario_ids: [other, form],
  });
  const { grupos_convergencia, acoes_criar_execucao } = await options();
  // Matching an array also compares its length, so a second group called Fechamento would fail
  // here.
  expect(grupos_convergencia).toMatchObject([
    { id: group, formulario_destino_ids: [destination], participantes: [{ id: form }, { id: other }] },
  ]);
  expect(acoes_criar_execucao).toContainEqual(
    expect.objectContaining({ formulario_origem_id: form, convergencia_grupo_id: group }),
  );
});

it('a change to who may fill a form doesn’t change the version of the form', async () => {
  const { call, as, backend, path, form, restrict, options } = await startWithForms();
  const read = async () => (await call<FormRecord>(`GET ${path}`, { as })).data;
  const before = await read();
  const { data: people } = await call<VisibilityUserOption[]>(
    `GET ${path}/visibilidade/usuarios-disponiveis`,
    { as },
  );
  const joao = getAccountByEmail(backend.data, 'joao@sabia.example').id;
  expect(people.find(({ id }) => id === joao)).toMatchObject({ email: 'joao@sabia.example' });
  const { data: teams } = await call<{ id: string; nome: string }[]>('GET /equipes', { as });
  const capital = teams.find(({ nome }) => nome === 'Capital')?.id;

  // These lists name a team but no user. They are refused for USUARIOS_ESPECIFICOS and accepted
  // further down for ESTRUTURAS_ESPECIFICAS, so the required list depends on the chosen type.
  const lists = { equipe_ids: [capital], usuario_ids: [] };
  expect(await restrict(form, { visibilidade_tipo: 'USUARIOS_ESPECIFICOS', ...lists })).toMatchObject({
    status: 422,
  });
  expect(
    await restrict(form, { visibilidade_tipo: 'TODOS', equipe_ids: [form], usuario_ids: [] }),
  ).toMatchObject({ status: 422 });
  const saved = await restrict(form, { visibilidade_tipo: 'ESTRUTURAS_ESPECIFICAS', ...lists });
  expect(saved.data).toEqual({
    visibilidade_tipo: 'ESTRUTURAS_ESPECIFICAS',
    estruturas: [{ id: capital }],
    usuarios: [],
  });
  // Comparing the whole record with the one read at the start shows that the type of visibility is
  // the single member that changed, so any timestamp in the record must stay as it was.
  expect(await read()).toEqual({ ...before, visibilidade_tipo: 'ESTRUTURAS_ESPECIFICAS' });
  // The options list for each user the forms that user may fill. After the restriction to Capital,
  // joao must still have this form and Thiago Rezende must not.
  const executors = (await options()).usuarios.filter(({ formulario_ids }) => formulario_ids.includes(form));
  expect(executors.map(({ id }) => id)).toContain(joao);
  expect(executors.map(({ nome }) => nome)).not.toContain('Thiago Rezende');
});
