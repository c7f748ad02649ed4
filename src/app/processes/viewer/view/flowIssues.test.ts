/*
 * Tests how problems are collected from a flow graph and how an alert is traced back to its place
 * in the diagram. The cases share three stages in a row, and build alerts, connections and loops
 * from defaults that each test overrides only where it matters.
 */
import { expect, it } from 'vitest';
import type { FlowAlert } from '../../../../form/records/processRecords';
import { flowConnection, flowGraph, flowStage } from '../../drawing/testFlow';
import { findElementOfAlert, findFlowIssues } from './flowIssues';

const stages = [flowStage('A', 0), flowStage('B', 1), flowStage('C', 2)];
/**
 * The details are spread last, so they win over the defaults. Without a `nivel` of its own, an
 * alert is a warning.
 */
const alert = (mensagem: string, details: Partial<FlowAlert>): FlowAlert => ({
  ...{ tipo: 'OUTRO', nivel: 'warning', formulario_id: '', acao_id: '', entidade_tipo: '' },
  ...{ entidade_id: '', mensagem },
  ...details,
});
/**
 * A loop from B back to A, as it appears in `ciclos`.
 */
const cycle = {
  ...{ origem_id: 'B', origem_codigo: '', origem_nome: 'B', destino_id: 'A', destino_codigo: '' },
  ...{ destino_nome: 'A', acao_id: 'BA', caminho: ['B', 'A'] },
  ...{ descricao: '', tipo: '', mensagem: '' },
};

it('reports a loop that isn’t allowed, and marks both of its stages with an error', () => {
  const found = alert('Ciclo detectado', {
    ...{ nivel: 'error', formulario_id: 'B', acao_id: 'BA', entidade_tipo: 'acao', entidade_id: 'BA' },
  });
  // The same loop is described three times: by the connection, by the alert and by the entry in
  // `ciclos`. The alert is also present twice, on the connection and in the graph.
  const connection = flowConnection('BA', { is_ciclo: true, alertas: [found] });
  const graph = { ...flowGraph(stages, [connection]), ciclos: [cycle], alertas: [found] };
  const { count, loops, marks, alertsByStage } = findFlowIssues(graph);
  // One error plus one loop make 2, so the repeated descriptions don't count again.
  expect([count, loops.length]).toEqual([2, 1]);
  expect([...marks]).toEqual([
    ['A', 'error'],
    ['B', 'error'],
  ]);
  // Each end of the loop gets the alert once, although A isn't named in it.
  expect(alertsByStage.get('A')).toEqual([found]);
  expect(alertsByStage.get('B')).toEqual([found]);
});

it('reports a loop that the server marks on a connection, but doesn’t list', () => {
  const { loops, alertsByStage } = findFlowIssues(
    flowGraph(stages, [flowConnection('BA', { is_ciclo: true })]),
  );
  // With `ciclos` empty, the flag on the connection is enough, and a message is made up for the
  // stages.
  expect(loops).toMatchObject([{ connectionId: 'BA' }]);
  expect(alertsByStage.get('A')?.[0]?.mensagem).toContain('Ciclo recursivo detectado');
});

it('lists each allowed return to an earlier stage once, and not as a problem', () => {
  // The second flag is what turns a loop into an allowed return.
  const wanted = { is_ciclo: true, retornar_tarefa_anterior: true };
  // The return from B to A is given both as an entry in `ciclos` and as a connection with a
  // different id; CA is given only as a connection.
  const graph = {
    ...flowGraph(stages, [flowConnection('BA', { ...wanted, id: 'outro' }), flowConnection('CA', wanted)]),
    ciclos: [{ ...cycle, tipo: 'RETORNO_TAREFA_ANTERIOR' }],
  };
  const { count, returns, marks } = findFlowIssues(graph);
  expect([count, marks.size]).toEqual([0, 0]);
  // Two returns remain out of three descriptions, and BA keeps the id from the entry in `ciclos`.
  expect(returns.map(({ connectionId }) => connectionId)).toEqual(['BA', 'CA']);
});

it('marks a stage whose form is unavailable with an error, but lists it as a warning', () => {
  // Its level is the default warning; the type alone makes the mark on B an error.
  const gone = alert('Indisponível', { tipo: 'FORMULARIO_DESTINO_INATIVO', formulario_id: 'B' });
  const lost = alert('Sem conexões', { entidade_tipo: 'etapa', entidade_id: 'C' });
  // No alert mentions D, so its mark comes from `ativo` alone.
  const inactive = flowStage('D', 0, { ativo: false });
  const graph = { ...flowGraph([...stages, inactive], []), alertas: [gone, lost] };
  const { errors, warnings, marks } = findFlowIssues(graph);
  expect([errors, warnings]).toEqual([[], [gone, lost]]);
  expect(Object.fromEntries(marks)).toEqual({ B: 'error', C: 'warning', D: 'error' });
});

// The last case names a stage that is absent from the graph, by both ids, and so finds nothing.
// The automation has no element of its own, so its form's stage B is used.
it.each([
  ['a connection', { entidade_tipo: 'acao', entidade_id: 'AB' }, 'connection AB'],
  ['a group of joined connections', { entidade_tipo: 'grupo', entidade_id: 'g' }, 'connection BC'],
  ['a stage', { entidade_tipo: 'etapa', entidade_id: 'C' }, 'stage C'],
  ['an automation', { entidade_tipo: 'automacao', entidade_id: 'x', formulario_id: 'B' }, 'stage B'],
  ['a stage that isn’t shown', { entidade_tipo: 'etapa', entidade_id: 'X', formulario_id: 'X' }, undefined],
])('selecting an alert about %s shows its place in the diagram: $2', (_, details, place) => {
  // Only BC belongs to group g, which is why the group's alert leads to it.
  const waiting = { convergencia_grupo_id: 'g' };
  const graph = flowGraph(stages, [flowConnection('AB'), flowConnection('BC', waiting)]);
  const found = findElementOfAlert(alert('', details), graph);
  expect(found ? `${found.kind} ${found.id}` : undefined).toBe(place);
});
