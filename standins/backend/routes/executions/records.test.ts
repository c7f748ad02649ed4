/*
 * Checks who can open an execution, how one is created by hand, and what platform staff may do
 * with it. Each test starts its own server and signs in sample users, whose roles decide the
 * expected answers. The tests combine requests with a direct look into the backend's data, where
 * they find targets and executions in the state they need. They therefore rely on the sample
 * holding such cases.
 */
import { expect, it } from 'vitest';
import type { ExecutionRecord, RoutineRow } from '../../../../src/form/records/executionRecords';
import { currentResponsibleLinks, type Target } from '../../data/targets';
import { startTestServer } from '../../testing/testServer';

it('workers can open their own executions, and team leaders also those of their team', async () => {
  const { call, signIn } = await startTestServer();
  const [worker, leader, reader] = [
    await signIn('joao@sabia.example'),
    await signIn('patricia@sabia.example'),
    await signIn('sonia@sabia.example'),
  ];
  const colleague = await signIn('luana@sabia.example');
  const rows = async (as: typeof worker, scope = 'PROPRIAS') =>
    (await call<RoutineRow[]>(`GET /execucoes/minha-rotina?escopo=${scope}`, { as })).data;
  const own = await rows(worker);
  // A Set removes the repeated user ids, so equality means that there is at least one row and that
  // they all belong to the worker.
  expect(new Set(own.map(({ usuario_id }) => usuario_id))).toEqual(new Set([worker.user.id]));
  // Asking for the team's scope doesn't fail for someone without a team, but brings nothing beyond
  // the worker's own rows.
  expect(await rows(worker, 'EQUIPE')).toEqual(own);
  expect(new Set((await rows(leader, 'EQUIPE')).map(({ usuario_id }) => usuario_id))).toContain(
    worker.user.id,
  );
  // This caller gets null as data, not an empty list, which tells a refused request from a routine
  // without rows.
  expect(await rows(reader)).toBeNull();
  expect((await call('GET /execucoes/minha-rotina/escopos', { as: leader })).data).toEqual({
    allowed: ['PROPRIAS', 'EQUIPE'],
    hasSubordinates: true,
  });

  const path = `GET /execucoes/${own[0]?.id}/estrutura` as const;
  expect(await call(path, { as: leader })).toMatchObject({ status: 200 });
  // The colleague gets 404 rather than 403, so the answer doesn't confirm that the execution
  // exists.
  expect(await call(path, { as: colleague })).toMatchObject({ status: 404, code: 'EXECUTION_NOT_FOUND' });
});

it('creates an execution only once, even if the phone repeats the request', async () => {
  const { backend, call, signIn } = await startTestServer();
  const as = await signIn('joao@sabia.example');
  // The paths are put together at run time, so the cast to a fixed literal is there for the type
  // checker only. The request still goes to the real path.
  const get = async <T>(path: string) => (await call<T>(`GET ${path}` as 'GET /', { as })).data;
  const base = '/execucoes/criacao-manual/formularios';
  const forms = await get<{ formulario_id: string; nome: string }[]>(`${base}-disponiveis`);
  const executors = await get<{ id: string; email: string }[]>(
    '/execucoes/executores-disponiveis?context=EXECUTOR_SELECTION',
  );
  const form = forms.find(({ nome }) => nome === 'Anotação de visita')?.formulario_id;
  const portal = backend.data.portals.get(as.user.empresa_id);
  const targets = [...(portal?.alvos.values() ?? [])];
  // A target counts as the worker's own if it is active and one of its current links names the
  // worker. The unfit targets below are chosen by breaking one of these conditions.
  const isOwn = (target: Target) =>
    target.ativo && currentResponsibleLinks(target).some(({ usuario_id }) => usuario_id === as.user.id);
  const body = {
    formulario_id: form,
    alvo_id: targets.find(isOwn)?.id,
    executor_id: executors.find(({ email }) => email === as.user.email)?.id,
    data_programada_data: '2020-02-03',
    data_programada_hora: '14:30',
    chave_idempotencia: 'offline-1',
  };
  const { data: created } = await call<ExecutionRecord>('POST /execucoes', { as, body });
  // The date and time in the body are local: 14:30 is stored as 17:30 UTC, three hours later.
  expect(created).toMatchObject({ status: 'PENDENTE', data_programada: '2020-02-03T17:30:00.000Z' });
  expect(created.formulario_snapshot?.secoes).toEqual(await get(`${base}/${form}/estrutura`));
  // The body is the same, including chave_idempotencia, so the second request must return the
  // first execution instead of creating another.
  expect((await call<ExecutionRecord>('POST /execucoes', { as, body })).data.id).toBe(created.id);

  const unfit = [
    targets.find(({ ativo }) => !ativo),
    targets.find((target) => target.ativo && !isOwn(target)),
  ];
  for (const target of unfit) {
    // Each target needs a key of its own. With the key offline-1 the server could answer with the
    // execution created above, and the refusal of the target would go untested.
    const other = { ...body, alvo_id: target?.id, chave_idempotencia: `offline ${target?.id}` };
    expect(await call('POST /execucoes', { as, body: other })).toMatchObject({ status: 422 });
  }
});

it('support staff of the platform can view executions, but not fill, finish or cancel them', async () => {
  const { backend, call, signIn } = await startTestServer();
  const owner = await signIn('otavio@tovalin.example');
  const portal = backend.data.portals.get(owner.user.empresa_id);
  const pending = [...(portal?.execucoes.values() ?? [])].find(({ record }) => record.status === 'PENDENTE');
  const path = `/execucoes/${pending?.record.id}` as const;
  expect(await call(`GET ${path}`, { as: owner })).toMatchObject({ status: 200 });
  // The bodies are empty on purpose or not, but 403 is expected either way: the missing permission
  // must count before missing members do.
  for (const action of ['iniciar', 'finalizar', 'cancelar', 'respostas']) {
    expect(await call(`POST ${path}/${action}`, { as: owner, body: {} })).toMatchObject({ status: 403 });
  }
});
