/*
 * Creates many executions at once, from a filter, from a list of targets and from a spreadsheet,
 * as one planner of the sample data. Each test asks for the preview before it creates, then
 * compares the counts in the answers, and two also check the number of executions in the Portal.
 * Sending the same request or file again must return the former result instead of creating more.
 */
import readSheets from 'read-excel-file/node';
import { expect, it } from 'vitest';
import writeSheet from 'write-excel-file/node';
import { getPortalByName } from '../../data/backendData';
import { SUPERMARKETS } from '../../sample/portals';
import { COMING_DAY } from '../../testing/comingDay';
import { startTestServer } from '../../testing/testServer';

interface TargetPage {
  items: { id: string; cidade: string | null; selecionavel: boolean }[];
  total: number;
}

/**
 * Signs in the planner and prepares what the tests share: the Portal's data for comparison, one
 * form, and the plan that the batch requests spread into their bodies.
 */
async function startAsPlanner() {
  const server = await startTestServer();
  const as = await server.signIn('thiago@sabia.example');
  const portal = getPortalByName(server.backend.data, SUPERMARKETS);
  const form = [...portal.formularios.values()].find(({ codigo }) => codigo === 'VISITA');
  const plan = { formulario_id: form?.id, data_programada_data: COMING_DAY, data_programada_hora: null };
  return { ...server, as, portal, form, plan };
}

it('creates an execution for each target that matches a filter, and none twice if the request is repeated', async () => {
  const { call, as, portal, plan } = await startAsPlanner();
  const chosen = { executor_modo: 'EXECUTOR_SELECIONADO', executor_id: as.user.id };
  const page = async (query: string) =>
    (
      await call<TargetPage>(
        `GET /execucoes/lotes/alvos-disponiveis?formulario_id=${plan.formulario_id}&executor_modo=EXECUTOR_SELECIONADO&executor_id=${as.user.id}&page=1&limit=100&${query}`,
        { as },
      )
    ).data;
  // An inactive target supplies the city, so that the filter is sure to match at least one target
  // that can't be selected.
  const [inactive] = (await page('incluir_indisponiveis=true&status=false')).items;
  const filter = `cidades=${encodeURIComponent(inactive?.cidade ?? '')}`;
  const { total, items } = await page(`incluir_indisponiveis=false&${filter}`);
  const withUnfit = await page(`incluir_indisponiveis=true&${filter}`);
  // Counting the selectable items on one page works as long as the city has no more than the 100
  // targets of that page.
  expect(withUnfit.items.filter(({ selecionavel }) => selecionavel)).toHaveLength(total);
  expect(withUnfit.total).toBeGreaterThan(total);

  // The filter chooses the targets, so the list of ids stays empty. One match is excluded by its
  // id, hence 'total - 1' in all that follows.
  const body = {
    ...plan,
    ...chosen,
    selecao_alvos_modo: 'FILTRO_ATUAL',
    alvo_ids: [],
    filtros_alvos: { cidades: inactive?.cidade },
    alvo_ids_excluidos: [items[0]?.id],
  };
  const before = portal.execucoes.size;
  expect((await call('POST /execucoes/lotes/preview', { as, body })).data).toMatchObject({
    total_validos: total - 1,
    total_falhas: 0,
  });
  // The preview counts what would be created but must not create anything.
  expect(portal.execucoes.size).toBe(before);
  const create = (changes = {}) =>
    call('POST /execucoes/lotes', { as, body: { ...body, ...changes, chave_idempotencia: 'batch' } });
  // Both requests are under way at once with the same key. One creates the batch, and the other
  // must get its result marked as reused, which the count below confirms.
  const responses = await Promise.all([create(), create()]);
  expect(responses.map(({ data }) => data)).toMatchObject([
    { total_criados: total - 1, reutilizado: false },
    { total_criados: total - 1, reutilizado: true },
  ]);
  expect(portal.execucoes.size).toBe(before + total - 1);
  // The same key with another selection is a conflict: returning the old result would hide that
  // the request differs.
  expect(await create({ alvo_ids_excluidos: [] })).toMatchObject({ status: 409 });
});

it('creates executions for the active targets of a selection, and names the inactive ones', async () => {
  const { call, as, portal, plan } = await startAsPlanner();
  const targets = [...portal.alvos.values()];
  const [fit, unfit] = [targets.find(({ ativo }) => ativo), targets.find(({ ativo }) => !ativo)];
  // The active target is listed twice on purpose: three ids, but two different targets, so the
  // preview has to report two.
  const body = {
    ...plan,
    executor_modo: 'EXECUTOR_POR_ALVO',
    alvo_ids: [fit?.id, unfit?.id, fit?.id],
    executores_por_alvo: [fit, unfit].map((target) => ({ alvo_id: target?.id, executor_id: as.user.id })),
    chave_idempotencia: 'one by one',
  };
  expect((await call('POST /execucoes/lotes/preview', { as, body })).data).toMatchObject({
    total_alvos: 2,
    falhas: [{ alvo_id: unfit?.id, alvo_codigo: unfit?.codigo_externo }],
  });
  // The inactive target is reported as a failure without holding up the other one.
  expect((await call('POST /execucoes/lotes', { as, body })).data).toMatchObject({
    total_criados: 1,
    total_falhas: 1,
  });
});

it('creates executions from the valid rows of a spreadsheet, and none twice if the file is sent again', async () => {
  const { call, as, portal, form, url } = await startAsPlanner();
  const { data: template } = await call<Buffer>('GET /execucoes/importacao/modelo', { as });
  // The headings come from the template that the server hands out, so the test keeps to the
  // columns that the import expects.
  const headings = (await readSheets(template))[0]?.data[0]?.map(String) ?? [];
  const target = [...portal.alvos.values()].find(({ ativo }) => ativo)?.codigo_externo ?? '';
  const day = { value: new Date(COMING_DAY), type: Date, format: 'dd/mm/yyyy' };
  // One row for each outcome, in the order expected below: a complete row is ready, a day in the
  // past gives a warning, and an unknown form is an error. The dates also cover both a real date
  // cell and plain text.
  const rows = [
    [form?.codigo ?? '', target, '1014', day, '08:30'],
    [form?.codigo ?? '', target, '1014', '05/03/2020', null],
    ['DESCONHECIDO', target, '1014', day, null],
  ];
  const sheet = await writeSheet([headings, ...rows]).toBuffer();
  const send = async (step: string) => {
    // A new form for each step, as the file is uploaded again for the preview and for each
    // confirmation. No content type is set, since fetch adds it with the boundary of the form.
    const body = new FormData();
    body.append('arquivo', new File([new Uint8Array(sheet)], 'chamados.xlsx'));
    const headers = { authorization: `Bearer ${as.access_token}` };
    return (await fetch(`${url}/execucoes/importacao/${step}`, { method: 'POST', body, headers })).json();
  };
  const before = portal.execucoes.size;
  const preview = await send('preview');
  expect(preview.data.rows.map(({ status }: { status: string }) => status)).toEqual([
    'PRONTA',
    'AVISO',
    'ERRO',
  ]);
  const first = await send('confirmar');
  // The row with the warning is created too. The faulty row counts both as ignored and as an
  // error, so 2 created and 1 ignored make the total of 3.
  expect(first.data.summary).toEqual({ total: 3, criadas: 2, ignoradas: 1, erro: 1 });
  // No key is sent along, so the server has to recognise the repeated file by itself.
  expect(await send('confirmar')).toEqual(first);
  expect(portal.execucoes.size).toBe(before + 2);
  // A Map keeps the order of insertion, so the two new executions come last and the one before the
  // last belongs to the first row.
  expect([...portal.execucoes.values()].at(-2)?.record).toMatchObject({
    data_programada_data: COMING_DAY,
    data_programada_hora: '08:30',
  });
});
