/*
 * Runs the planners' list and the batch cancellation against a server that each test starts for
 * itself. A planner signs in, and the list fetched without filters serves as the reference: the
 * first test applies the same conditions to it in plain code and compares the outcome with what
 * the server filtered. The second test picks its ids from such a list, so it depends on sample
 * data with both a pending and a finished execution.
 */
import { expect, it } from 'vitest';
import type { SessionRecord } from '../../../../src/client/records/account';
import type { ExecutionSummary } from '../../../../src/form/records/executionRecords';
import { startTestServer } from '../../testing/testServer';

async function startAsPlanner(email = 'thiago@sabia.example') {
  const server = await startTestServer();
  const as = await server.signIn(email);
  const list = async (query: string, caller: SessionRecord = as) =>
    server.call<ExecutionSummary[]>(`GET /execucoes?projecao=GRID&${query}`, { as: caller });
  return { ...server, as, list };
}

it('filters the list of executions, and shows only those that the user may see', async () => {
  const { list, signIn, call, as } = await startAsPlanner();
  const { data: all } = await list('escopo=TODAS');
  const finished = all.find(({ finalizado_por_nome }) => finalizado_por_nome);
  if (!finished) throw new Error('The sample has finished executions.');
  const day = finished.data_programada_data ?? '';
  // The first busca value decodes to the code between a space and " - ", so the search has to cope
  // with that padding. The second one is in lower case and still has to find the status
  // EM_ANDAMENTO.
  for (const [query, matches] of [
    [`numero_execucao=${finished.numero_execucao}`, (row: ExecutionSummary) => row.id === finished.id],
    [`data_programada_de=${day}&data_programada_ate=${day}`, (row) => row.data_programada_data === day],
    [
      `busca=%20${finished.finalizado_por_codigo}%20-%20`,
      (row) => row.finalizado_por_codigo === finished.finalizado_por_codigo,
    ],
    ['busca=em_andamento', ({ status }) => status === 'EM_ANDAMENTO'],
  ] satisfies [string, (row: ExecutionSummary) => boolean][]) {
    const { data: rows } = await list(query);
    // If both sides were empty, the comparison below would pass without having tested the filter.
    expect(rows.length).toBeGreaterThan(0);
    // Comparing id lists checks the order too: a filter must keep the sequence of the full list.
    expect(rows.map(({ id }) => id)).toEqual(all.filter(matches).map(({ id }) => id));
  }

  const worker = await signIn('joao@sabia.example');
  expect((await call('GET /execucoes/escopo-inicial', { as: worker })).data).toEqual({
    recommended: 'EQUIPE',
    allowed: ['PROPRIAS', 'EQUIPE'],
  });
  expect(await list('escopo=TODAS', worker)).toMatchObject({ status: 403 });
  expect((await list('escopo=PROPRIAS', as)).data.every(({ usuario_id }) => usuario_id === as.user.id)).toBe(
    true,
  );
});

it('cancels several executions at once, and says which of them can’t be cancelled', async () => {
  const { list, call, as } = await startAsPlanner();
  const { data: all } = await list('');
  const idIn = (wanted: string) => all.find(({ status }) => status === wanted)?.id;
  const ids = [idIn('PENDENTE'), idIn('FINALIZADA'), 'unknown'];
  const cancel = (motivo_cancelamento: string) =>
    call('POST /execucoes/cancelar-em-lote', { as, body: { execucao_ids: ids, motivo_cancelamento } });
  // Without its spaces this reason has two letters. The refusal must come before anything is
  // cancelled, or the next call would find no pending execution left to cancel.
  expect(await cancel(' ab ')).toMatchObject({ status: 422 });
  // Of the three ids only the pending one, at index 0, can succeed. The finished and the unknown
  // one are reported in their places instead of failing the request.
  expect((await cancel('Loja fechada')).data).toMatchObject({
    canceladas: 1,
    nao_canceladas: 2,
    items: ids.map((id, index) => ({ id, sucesso: index === 0 })),
  });
});
