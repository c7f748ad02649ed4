/*
 * Checks how a process revision from the server becomes the graph that the viewer draws. Sparse
 * records go through the real schema first, then through `buildRevisionGraph`, and the tests
 * compare the resulting alerts, levels and marks. Unless a test replaces them, the stages are A, B
 * and C in a row, with A as the entry. The badge for the state of a revision is tested separately
 * at the end.
 */
import { describe, expect, it } from 'vitest';
import {
  type FlowGraph,
  type ProcessRevisionGraph,
  type ProcessStage,
  type ProcessTransition,
  processRevisionGraph,
} from '../../../form/records/processRecords';
import { parse } from '../../../text/data/schema';
import { buildRevisionBadge, buildRevisionGraph } from './revisionFlow';

/**
 * Each stage gets a form of its own, so forms are shared only where a test asks for it.
 */
const stage = (id: string, details: Partial<ProcessStage> = {}) => ({
  id,
  nome: `Etapa ${id}`,
  formulario_id: `form-${id}`,
  ...details,
});

/** `ends` are the ids of both stages, such as "AB". */
const transition = (ends: string, details: Partial<ProcessTransition> = {}) => ({
  id: ends,
  etapa_origem_id: ends.charAt(0),
  etapa_destino_id: ends.charAt(1),
  modo: 'NORMAL',
  automacao_id: `automation-${ends.charAt(0)}`,
  ...details,
});

/**
 * Version 3 keeps the check for missing modes active, which applies from version 2 on.
 */
const REVISION = { entrada_etapa_id: 'A', runtime_version: '3', vigente: true };

/** Revision with only the fields that a server must send. */
const revision = (details: object) =>
  parse(processRevisionGraph, {
    processo: { nome: 'Obra' },
    revisao: REVISION,
    nos: ['A', 'B', 'C'].map((id) => stage(id)),
    arestas: [transition('AB'), transition('BC')],
    ...details,
  }) as ProcessRevisionGraph;

/**
 * Shortens alerts to their type and the stage where they are shown. Despite its name,
 * `formulario_id` holds a stage id here, such as "C" and not "form-C".
 */
const codes = ({ alertas }: Pick<FlowGraph, 'alertas'>) =>
  alertas.map(({ tipo, formulario_id }) => `${tipo} ${formulario_id}`);

describe('problems of a process', () => {
  // The connections in each row are added to A to B to C. From C to B closes a loop, whereas the
  // return from C to A is fine because A leads to C. C doesn't lead to A, so the return from A to
  // C fails.
  it.each<[string, ReturnType<typeof transition>[], string[]]>([
    ['a valid return', [transition('CA', { modo: 'RETORNO' })], []],
    ['a loop', [transition('CB')], ['CICLO_AUTOMACAO C']],
    ['a stage that leads to itself', [transition('BB')], ['CICLO_AUTOMACAO B']],
    ['a return to a later stage', [transition('AC', { modo: 'RETORNO' })], ['RETORNO_SEM_ALCANCE A']],
    ['a return from a stage to itself', [transition('BB', { modo: 'RETORNO' })], []],
    ['a connection without a mode', [transition('AC', { modo: null })], ['TRANSICAO_AUSENTE A']],
    ['connections from a server that sends no modes', [transition('AC', { modo: undefined })], []],
    ['an inactive connection without a mode', [transition('AC', { modo: null, ativa: false })], []],
  ])('a process with %s shows the alerts $2', (_, more, expected) => {
    const flow = buildRevisionGraph(revision({ arestas: [transition('AB'), transition('BC'), ...more] }), '');
    expect(codes(flow)).toEqual(expected);
    // Each problem has to appear at its connection as well as in the list of the whole process.
    expect(flow.arestas.flatMap((connection) => codes(connection))).toEqual(expected);
    // Only loops are listed as cycles; an invalid return or a missing mode is not.
    expect(flow.ciclos.map(({ acao_id }) => acao_id)).toEqual(
      expected.join().startsWith('CICLO') ? [more[0]?.id] : [],
    );
  });

  it('reports a stage that can’t be reached, and one whose form was deleted', () => {
    const nos = [stage('A'), stage('B', { formulario_excluido: true }), stage('C')];
    // Without a connection from B to C, nothing leads to C.
    const flow = buildRevisionGraph(revision({ nos, arestas: [transition('AB')] }), '');
    // Unreachable stages are listed before the problems of transitions. The deleted form is
    // reported at B, where the transition ends.
    expect(codes(flow)).toEqual(['ETAPA_INALCANCAVEL C', 'FORMULARIO_DESTINO_INATIVO B']);
    // B is inactive because of its form, but still one level after A. C has no way from the entry
    // and falls back to level 0.
    expect(flow.nos.map(({ ativo, nivel }) => [ativo, nivel])).toEqual([
      [true, 0],
      [false, 1],
      [true, 0],
    ]);
  });

  it('accepts connections without a mode in old processes, as modes were introduced later', () => {
    const arestas = [transition('AB'), transition('BC', { modo: null }), transition('AC')];
    // Version 1 is below the limit of 2, so the null mode from B to C raises no alert.
    const old = revision({ revisao: { ...REVISION, runtime_version: '1' }, arestas });
    expect(codes(buildRevisionGraph(old, ''))).toEqual([]);
  });
});

it('shows each alert from the server at the stage or connection to which it refers', () => {
  // `papel` tells whether a connection arrives at the group or leaves from it.
  const group = (papel: string) => ({ convergencia: [{ grupo_id: 'g', papel }] });
  const alert = (entidade_tipo: string, entidade_id: string) => ({ codigo: 'X', entidade_tipo, entidade_id });
  const flow = buildRevisionGraph(
    revision({
      arestas: [transition('AC', group('CHEGADA')), transition('BC', group('SAIDA')), transition('AB')],
      acoes_alvo: [{ id: 'target', etapa_origem_id: 'B', tipo: 'ATIVAR_ALVO' }],
      convergencias: [{ grupo_id: 'g', etapa_destino_id: 'C' }],
      alertas: [
        alert('grupo', 'g'),
        alert('acao', 'AC'),
        alert('acao', 'target'),
        alert('acao', 'gone'),
        alert('etapa', 'B'),
        alert('automacao', 'automation-B'),
        alert('automacao', 'gone'),
        alert('revisao', 'r'),
      ],
    }),
    '',
  );
  // In the order of the alerts: a group is shown at its destination, an action or automation at
  // the stage where it starts. An unknown action gets no stage, while an unknown automation and
  // the revision itself fall back to the entry, A.
  expect(flow.alertas.map(({ formulario_id }) => formulario_id)).toEqual([
    'C',
    'A',
    'B',
    '',
    'B',
    'B',
    'A',
    'A',
  ]);
  // The server sent no message, so one is built from the code and the type of the entity.
  expect(flow.alertas[0]?.mensagem).toBe('Inconsistência detectada (X) em grupo.');
  // The connection from A to C has its own alert and that of its group. The last number belongs to
  // the target action.
  expect([...flow.arestas, ...flow.acoes_alvo].map(({ alertas }) => alertas.length)).toEqual([2, 1, 0, 1]);
  // Only the connection with the role CHEGADA waits for the others; SAIDA has no effect on the
  // flags or the name.
  expect(
    flow.arestas.map((connection) => [connection.aguardar_convergencia, connection.convergencia_grupo_nome]),
  ).toEqual([
    [true, 'Convergência AND (1)'],
    [false, ''],
    [false, ''],
  ]);
});

it('marks the stages that use the form from which the process was opened', () => {
  // B and C share the form, so both are marked, and the entry A is not.
  const nos = [stage('A'), stage('B', { formulario_id: 'form' }), stage('C', { formulario_id: 'form' })];
  const flow = buildRevisionGraph(revision({ nos }), 'form');
  expect(flow.nos.map(({ is_raiz, is_selecionado }) => [is_raiz, is_selecionado])).toEqual([
    [true, false],
    [false, true],
    [false, true],
  ]);
  // If several stages use the form, the first one gives the name.
  expect(flow.formulario_selecionado.nome).toBe('Etapa B');
  // The reuse of 2 counts the stages with this form, B and C.
  expect(flow.nos[1]).toMatchObject({ formulario_reuso: 2, total_acoes: 1, total_acoes_criar_execucao: 1 });
});

it('can draw a process that has no stages, or whose first stage is missing', () => {
  // Without stages, a placeholder with the name of the process stands in for the origin.
  expect(buildRevisionGraph(revision({ nos: [], arestas: [] }), '')).toMatchObject({
    formulario_origem: { id: 'origem', nome: 'Obra' },
    formularios_raiz: [],
    nos: [],
  });
  // The entry id matches no stage, so A, the first in the list, becomes the origin and all levels
  // stay at 0.
  const lost = revision({ revisao: { ...REVISION, entrada_etapa_id: 'gone' } });
  expect(buildRevisionGraph(lost, '')).toMatchObject({
    formulario_origem: { id: 'A' },
    nos: [{ nivel: 0 }, { nivel: 0 }, { nivel: 0 }],
  });
});

// A published revision gets the label of one in force even if `vigente` is false, but `isInForce`
// follows `vigente` alone.
it.each([
  [true, 'RASCUNHO', 'Versão em vigor'],
  [false, 'PUBLICADA', 'Versão em vigor'],
  [false, 'RASCUNHO', 'Rascunho'],
] as const)('labels a revision (in force: %s, state: %s) as "%s"', (vigente, estado, label) => {
  expect(buildRevisionBadge(revision({ revisao: { vigente, estado } }))).toEqual({
    label,
    isInForce: vigente,
  });
});
