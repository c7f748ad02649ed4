/*
 * Tests the life of a form through its routes, from listing, creation and editing to copying,
 * deletion and restoring, along with categories, dependencies and permissions. Each test starts
 * its own server through startWithForms and sends requests as the planner. Results are checked
 * twice where it matters: in the answer, and in the portal's Maps, which the tests read directly
 * and sometimes change to set up a case.
 */
import { expect, it } from 'vitest';
import type { FormListItem, FormRecord, SaveFormResponse } from '../../../../src/form/authoring/records';
import type { FormSection } from '../../../../src/form/records/formRecords';
import { getAccountByEmail, getPortalByName } from '../../data/backendData';
import { BUILDINGS, SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

const PLANNER = 'thiago@sabia.example';

async function startWithForms() {
  const server = await startTestServer();
  const as = await server.signIn(PLANNER);
  const portal = getPortalByName(server.backend.data, SUPERMARKETS);
  // Throws when the code is missing, so a change in the sample data shows up as a clear error
  // rather than as a failing request.
  const formOf = (code: string) => {
    const form = [...portal.formularios.values()].find(({ codigo }) => codigo === code);
    if (!form) throw new Error(`There is no form ${code}.`);
    return form;
  };
  const list = async () => (await server.call<FormListItem[]>('GET /formularios', { as })).data;
  return { ...server, as, portal, formOf, list };
}

it('lists each form with its category and the number of its executions', async () => {
  const { portal, list } = await startWithForms();
  const forms = await list();
  expect(forms).toHaveLength(portal.formularios.size);
  // Adds up one member over all listed forms. Number turns the member into a number because keyof
  // FormListItem also allows text members.
  const sum = (key: keyof FormListItem) => forms.reduce((total, form) => total + Number(form[key]), 0);
  const withStatus = (status: string) =>
    [...portal.execucoes.values()].filter(({ record }) => record.status === status).length;
  // The counts per form must add up to the size of the table, so an execution that is left out or
  // counted twice changes the sum.
  expect(sum('execucoes_total')).toBe(portal.execucoes.size);
  expect(sum('execucoes_pendentes')).toBe(withStatus('PENDENTE'));
  expect(sum('execucoes_finalizadas')).toBe(withStatus('FINALIZADA'));
  expect(forms.find(({ codigo }) => codigo === 'PADRAO-LOJA')).toMatchObject({
    categoria_nome: 'Qualidade',
    tem_pontuacao: true,
    visibilidade_tipo: 'TODOS',
  });
});

it('creates and changes forms, and refuses a code that another form already has', async () => {
  const { call, as, formOf, portal } = await startWithForms();
  const { data: next } = await call<{ codigo: string }>('GET /formularios/proximo-codigo', { as });
  const [category] = portal.categorias_formularios.keys();
  // The name has spaces around it on purpose; the created form must hold the trimmed Ronda.
  const body = { ...next, nome: ' Ronda ', descricao: 'À noite', ativo: true, categoria_id: category };
  const created = await call<{ form: FormRecord }>('POST /formularios', { as, body });
  const { form } = created.data;
  expect(form).toMatchObject({ ...body, nome: 'Ronda', geolocalizacao_modo: 'NAO_EXIGE' });

  // Sends the same body again, so its code now belongs to the form just created.
  const taken = await call('POST /formularios', { as, body });
  expect(taken).toMatchObject({ status: 409, code: 'FORM_CODE_EXISTS' });
  // Sends just the given members, which is how the next checks show that omitted members keep
  // their values.
  const change = (members: object) =>
    call<SaveFormResponse>(`PUT /formularios/${form.id}`, { as, body: members });
  expect((await change({ ativo: false })).data).toMatchObject({ nome: 'Ronda', descricao: 'À noite' });
  // An explicit null clears the description, while leaving it out, as in the change before, keeps
  // it. The form also stays inactive, although this request doesn't mention ativo.
  expect((await change({ descricao: null })).data).toMatchObject({ ativo: false, descricao: null });
  expect(await change({ codigo: formOf('PADRAO-LOJA').codigo })).toMatchObject({ status: 409 });
  // Each case spoils one member: a code with a space, a code of 31 characters (A and thirty
  // digits), a name of one letter once trimmed, no name, a category id that belongs to a form, and
  // an unknown geolocation mode.
  for (const members of [
    { codigo: 'dois termos' },
    { codigo: `A${'1'.repeat(30)}` },
    { nome: ' R ' },
    { nome: null },
    { categoria_id: form.id },
    { geolocalizacao_modo: 'SEMPRE' },
  ]) {
    // The error must be filed under the member that was sent. Each case has a single key, so the
    // first key is the expected field.
    expect(await change(members), JSON.stringify(members)).toMatchObject({
      status: 422,
      details: { fieldErrors: { [Object.keys(members)[0] ?? '']: [expect.any(String)] } },
    });
  }
});

it('deactivating a form lets planners cancel its pending executions, but not started ones', async () => {
  const { call, as, backend, portal, list } = await startWithForms();
  // The form needs executions in both states; otherwise the canceled or ignored count would be 0
  // and prove little.
  const item = (await list()).find((form) => form.execucoes_pendentes && form.execucoes_em_andamento);
  if (!item) throw new Error('The sample has a form with both.');
  const path = `/formularios/${item.id}` as const;
  const off = await call<SaveFormResponse>(`PUT ${path}`, { as, body: { ativo: false } });
  // Deactivating the form only reports how many executions are pending. They are canceled by the
  // separate request below.
  expect(off.data.pendingExecutions).toEqual({ total: item.execucoes_pendentes });

  const account = getAccountByEmail(backend.data, PLANNER);
  // The account is changed in the backend's data during the session, and the next request already
  // obeys it. With a global role the planner gets 403, and without it the same request succeeds.
  account.papeis_globais = ['SUPORTE'];
  expect(await call(`POST ${path}/cancelar-pendentes`, { as })).toMatchObject({ status: 403 });
  account.papeis_globais = [];
  expect((await call(`POST ${path}/cancelar-pendentes`, { as })).data).toEqual({
    canceled: item.execucoes_pendentes,
    ignored: item.execucoes_em_andamento,
  });
  const left = [...portal.execucoes.values()].filter(({ record }) => record.formulario_id === item.id);
  expect(left.filter(({ record }) => record.status === 'PENDENTE')).toEqual([]);
  // Canceled executions still belong to the form, as do the running ones, so the form still counts
  // as used.
  expect(await call(`DELETE ${path}`, { as })).toMatchObject({ status: 409, code: 'FORM_IN_USE' });
});

it('a copied form has its own questions and pictures, and its rules refer to these', async () => {
  const { call, as, portal, formOf } = await startWithForms();
  const original = formOf('PADRAO-LOJA');
  // A deep snapshot, needed because original is the live object in the portal; comparing it with
  // itself later would prove nothing.
  const before = structuredClone(original.secoes);
  const copied = await call<FormRecord>(`POST /formularios/${original.id}/duplicar`, { as });
  const copy = portal.formularios.get(copied.data.id);
  if (!copy) throw new Error('There is no copy.');
  expect(copied.data).toMatchObject({
    nome: `${original.nome} (cópia)`,
    categoria_id: original.categoria_id,
  });

  // Flattens the sections into lists. The ids run through all sections, then all questions, then
  // all options, so a part and its copy have the same position.
  const partsOf = (sections: FormSection[]) => {
    const questions = sections.flatMap((section) => section.questions);
    const options = questions.flatMap((question) => question.options);
    const rules = questions.flatMap((question) => question.rules);
    return { ids: [...sections, ...questions, ...options].map(({ id }) => id), questions, rules };
  };
  const [old, made] = [partsOf(original.secoes), partsOf(copy.secoes)];
  // Turns an id into its position in ids and leaves null as it is. An id that doesn't belong to
  // these parts gives -1, so a copied rule that still pointed to the original would differ from
  // the original's shape.
  const placeIn = ({ ids }: typeof old, id: string | null) => id && ids.indexOf(id);
  const shape = (parts: typeof old) =>
    parts.rules.map((rule) => [
      rule.tipo_acao,
      ...[rule.opcao_origem_id, rule.pergunta_destino_id, rule.secao_destino_id].map((id) =>
        placeIn(parts, id),
      ),
    ]);
  // The ids differ between the two forms, but the positions must agree. If a rule leads to the
  // fourth id in the original, its copy must lead to the fourth id in the copy.
  expect(shape(made)).toEqual(shape(old));
  expect(made.ids.filter((id) => old.ids.includes(id))).toEqual([]);
  // Returning an empty array from flatMap drops the questions that have no picture.
  const pictures = ({ questions }: typeof old) =>
    questions.flatMap(({ imagem_ilustrativa_caminho: path }) => path || []);
  // The bytes must be equal while the paths, compared below, must differ, so each form refers to
  // its pictures under its own paths.
  expect(pictures(made).map((path) => portal.imagens_perguntas.get(path)?.bytes)).toEqual(
    pictures(old).map((path) => portal.imagens_perguntas.get(path)?.bytes),
  );
  expect(pictures(made)).not.toEqual(pictures(old));
  expect(original.secoes).toEqual(before);
});

it('a deleted form is only deactivated, and can be restored', async () => {
  const { call, as, formOf, portal, list } = await startWithForms();
  // The test deletes a copy because a new copy has no executions, which would make the deletion
  // fail with 409.
  const { data: copy } = await call<FormRecord>(`POST /formularios/${formOf('PADRAO-LOJA').id}/duplicar`, {
    as,
  });
  // The second round shows that deleting an already deleted form succeeds as well.
  for (let round = 0; round < 2; round++) {
    expect((await call(`DELETE /formularios/${copy.id}`, { as })).status).toBeLessThan(300);
  }
  expect((await list()).find(({ id }) => id === copy.id)).toMatchObject({ ativo: false });
  expect(portal.formularios.get(copy.id)?.excluido).toBe(true);
  // Activating the form is what restores it; the request doesn't mention excluido.
  await call(`PUT /formularios/${copy.id}`, { as, body: { ativo: true } });
  expect(portal.formularios.get(copy.id)).toMatchObject({ ativo: true, excluido: false });
});

it('lists the processes that use a form, but only for forms of the user’s own Portal', async () => {
  const { call, as, formOf, signIn, backend } = await startWithForms();
  const uses = (id: string, query = '') => call(`GET /formularios/${id}/dependencias${query}`, { as });
  const repair = formOf('MANUTENCAO');
  expect((await uses(repair.id)).data).toMatchObject({
    pagina: { total: 1, limite: 100, offset: 0 },
    totais: { processos: 1, etapas: 1 },
    itens: [{ processo: { nome: 'Reparo com conferência', situacao: 'ATIVO' } }],
  });
  // An offset of 1 skips the one use there is. The total stays 1, so it counts all uses and not
  // just those on the page.
  expect((await uses(repair.id, '?limite=1&offset=1')).data).toMatchObject({
    pagina: { total: 1 },
    itens: [],
  });
  expect((await uses(formOf('PADRAO-LOJA').id)).data).toMatchObject({ totais: { processos: 0 }, itens: [] });

  // The session of fernanda is not used; as still belongs to the planner, so the requests below
  // come from a user of the other portal.
  await signIn('fernanda@sabia.example', BUILDINGS);
  const [foreign = ''] = getPortalByName(backend.data, BUILDINGS).formularios.keys();
  // This route has its own error code for a form outside the portal, while the plain read below is
  // checked for 404 alone.
  expect(await uses(foreign)).toMatchObject({ status: 404, code: 'FORM_NOT_IN_PORTAL' });
  expect(await call(`GET /formularios/${foreign}`, { as })).toMatchObject({ status: 404 });
});

it('refuses to delete a category while a form uses it', async () => {
  const { call, as, portal, list } = await startWithForms();
  const body = { nome: 'Avulsos', ativo: true };
  const { data: category } = await call<{ id: string }>('POST /formularios/categorias', { as, body });
  const [form] = await list();
  // Used three times: while the category is in use, after the form has left it, and once more when
  // the category is already inactive.
  const remove = () => call(`DELETE /formularios/categorias/${category.id}`, { as });
  const move = (categoria_id?: string) =>
    call(`PUT /formularios/${form?.id}`, { as, body: { categoria_id } });
  await move(category.id);
  expect(await remove()).toMatchObject({ status: 409 });
  await move(form?.categoria_id);
  expect((await remove()).status).toBeLessThan(300);
  expect((await remove()).status).toBeLessThan(300);
  // The category is still in the table with its name, merely inactive.
  expect(portal.categorias_formularios.get(category.id)).toEqual({
    id: category.id,
    nome: 'Avulsos',
    ativo: false,
  });
});

it('each request about forms requires exactly one permission', async () => {
  const { call, as, portal } = await startWithForms();
  // Maps each permission to requests that need it. The x in the paths is an id that doesn't exist,
  // which is enough because only 403 or not 403 is checked.
  const rights = {
    FORMULARIOS_CRIAR: [
      'POST /formularios',
      'GET /formularios/proximo-codigo',
      'POST /formularios/x/duplicar',
    ],
    FORMULARIOS_EDITAR: [
      'PUT /formularios/x',
      'POST /formularios/x/cancelar-pendentes',
      'POST /formularios/x/perguntas',
      'POST /formularios/x/perguntas/x/imagem-ilustrativa',
      'PUT /formularios/x/visibilidade',
    ],
    FORMULARIOS_EXCLUIR: ['DELETE /formularios/x', 'DELETE /formularios/categorias/x'],
    FORMULARIOS_AUTOMACOES_GERENCIAR: ['PUT /formularios/x/automacao-conclusao'],
    FORMULARIOS_IMPORTAR_EXPORTAR: ['GET /formularios/x/exportar', 'POST /formularios/importar'],
    PROCESSOS_VISUALIZAR: ['GET /formularios/x/dependencias'],
  } as const;
  for (const [right, requests] of Object.entries(rights)) {
    // All the other permissions together must not be enough, and the right one alone must be.
    const others = Object.keys(rights).filter((code) => code !== right);
    for (const request of requests) {
      const statusWith = async (permissoes: string[]) => {
        // Overwrites the permissions of every profile in the portal, so it doesn't matter which
        // one the planner has.
        for (const profile of portal.perfis.values()) profile.permissoes = permissoes;
        // POST and PUT both begin with P and get an empty object as body; GET and DELETE get none.
        const body = /^P/.test(request) ? {} : undefined;
        return (await call(request, { as, body })).status;
      };
      expect(await statusWith(others), request).toBe(403);
      // Any other status passes, since a request that gets past the permission may still fail on
      // its unknown id or empty body.
      expect(await statusWith([right]), request).not.toBe(403);
    }
  }
});
