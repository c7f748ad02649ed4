/*
 * Exercises the graph of a process revision and the chain of forms around a form, through a test
 * server with the sample data. Every test starts its own server and signs in as the same user. The
 * helper also hands out the server's own Portal object, so a test can read expected values from it
 * and change what later requests find.
 */
import { expect, it } from 'vitest';
import type { FlowGraph, ProcessRevisionGraph } from '../../../../src/form/records/processRecords';
import { getPortalByName } from '../../data/backendData';
import { SUPERMARKETS } from '../../sample/portals';
import { startTestServer } from '../../testing/testServer';

async function startWithProcesses() {
  const server = await startTestServer();
  const as = await server.signIn('thiago@sabia.example');
  const portal = getPortalByName(server.backend.data, SUPERMARKETS);
  const formId = (code: string) =>
    [...portal.formularios.values()].find(({ codigo }) => codigo === code)?.id ?? '';
  // Adds `levels`, a map from form code to level, to the response. Comparing the whole map shows
  // missing and surplus forms alike, whatever the order of the nodes.
  const chain = async (code: string, modo: FlowGraph['modo']) => {
    const path = `/formularios/${formId(code)}/processo-automacoes?modo=${modo}` as const;
    const { data } = await server.call<FlowGraph>(`GET ${path}`, { as });
    const stages = data.nos.map(({ codigo, nivel }) => [codigo, nivel]);
    return { ...data, levels: Object.fromEntries(stages) };
  };
  return { ...server, as, portal, chain };
}

it('returns the current revision of a process, or an error if no revision is in force', async () => {
  const { call, as, portal } = await startWithProcesses();
  const [process] = [...portal.processos.values()];
  const revision = process?.revisoes[0];
  const path = `/processos/${process?.id}` as const;
  const read = (rest: string) => call<ProcessRevisionGraph>(`GET ${path}${rest}`, { as });
  // Holds only while the first revision of the first sample process is the one in force.
  expect((await read('/grafo')).data).toEqual(revision?.grafo);
  expect((await read(`/revisoes/${revision?.id}/grafo`)).data).toEqual(revision?.grafo);
  expect(await read('/revisoes/x/grafo')).toMatchObject({ code: 'PROCESS_REVISION_NOT_FOUND' });
  expect(await call('GET /processos/x/grafo', { as })).toMatchObject({ code: 'PROCESS_NOT_FOUND' });
  // Changes the server's live data, so the next request sees it. The 404 also needs the process to
  // have no other revision in force.
  if (revision) revision.grafo.revisao.vigente = false;
  expect(await read('/grafo')).toMatchObject({ status: 404, code: 'PROCESS_REVISION_NOT_AVAILABLE' });
});

it('a form’s process contains all forms that its automations lead to, and marks steps that lead back', async () => {
  const { chain } = await startWithProcesses();
  const repair = await chain('CONFERENCIA', 'cadeia');
  // Levels count from the start of the chain, not from the form asked for, which is at level 1
  // here.
  expect(repair.levels).toEqual({ MANUTENCAO: 0, CONFERENCIA: 1 });
  expect(repair.ciclos.map(({ tipo, origem_codigo }) => [tipo, origem_codigo])).toEqual([
    ['RETORNO_TAREFA_ANTERIOR', 'CONFERENCIA'],
  ]);
  expect(repair.arestas.find(({ condicao }) => condicao)).toMatchObject({
    is_ciclo: true,
    condicao: { operador_rotulo: '=', pergunta_tipo: 'SIM_NAO' },
  });

  // `local` includes only forms that lead directly to the form, or follow directly on it
  expect((await chain('PRECOS', 'local')).levels).toEqual({ PRECOS: 0, VALIDADE: 1, VISITA: 1 });
  expect((await chain('VISITA', 'local')).levels).toEqual({ PRECOS: 0, VISITA: 0 });
  // The chain goes from VISITA back to PRECOS and on to VALIDADE, which `local` leaves out because
  // it has no direct link to VISITA.
  expect((await chain('VISITA', 'cadeia')).levels).toEqual({ PRECOS: 0, VALIDADE: 1, VISITA: 1 });
  // A form that no automation connects is a chain of its own.
  expect((await chain('PADRAO-LOJA', 'cadeia')).levels).toEqual({ 'PADRAO-LOJA': 0 });
});
