/** Lists the problems of a process, and marks the stages that have some. */
import type {
  FlowAlert,
  FlowConnection,
  FlowCycle,
  FlowGraph,
} from '../../../../form/records/processRecords';
import type { Selection } from './selection';
import { getStageCodeOrName } from './stageTexts';

/** Connection back to an earlier stage. */
export type FlowLoop = Pick<
  FlowConnection,
  'origem_id' | 'origem_codigo' | 'origem_nome' | 'destino_id' | 'destino_codigo' | 'destino_nome'
> & {
  mensagem: string;
  /**
   * For a loop from `ciclos` this is the cycle's `acao_id`, otherwise the connection's own id, so
   * that both kinds can be compared with the ids in `arestas`.
   */
  connectionId: string;
};

/**
 * `errors` and `warnings` split `graph.alertas` between them. Alerts attached to a single
 * connection appear in neither, and reach the user only through `alertsByStage` and `marks`.
 */
export interface FlowIssues {
  errors: FlowAlert[];
  warnings: FlowAlert[];
  /** Loops that were built by mistake. */
  loops: FlowLoop[];
  /** Intended returns to an earlier stage, which are no problem. */
  returns: FlowLoop[];
  /**
   * Errors, warnings and loops together. Returns are left out, as they need no action.
   */
  count: number;
  alertsByStage: ReadonlyMap<string, readonly FlowAlert[]>;
  /**
   * A stage without any mark has no entry. An inactive stage is marked even if it has no alerts.
   */
  marks: ReadonlyMap<string, StageMark>;
}

export type StageMark = 'error' | 'warning';

/**
 * Either field is enough: a blocking alert counts as an error whatever its `nivel` says.
 */
const isErrorAlert = ({ nivel, tipo }: FlowAlert) => nivel === 'error' || tipo === 'ERRO_BLOQUEANTE';
/** Alerts that mark a stage in red: all errors, and the warning that its form is unavailable. */
const isStageErrorAlert = (alert: FlowAlert) =>
  isErrorAlert(alert) || alert.tipo === 'FORMULARIO_DESTINO_INATIVO';

export function findFlowIssues(graph: FlowGraph): FlowIssues {
  const errors = graph.alertas.filter(isErrorAlert);
  const warnings = graph.alertas.filter((alert) => !isErrorAlert(alert));
  const loops = findUnauthorizedLoops(graph);
  // The loops must be found first, because grouping turns them into alerts of the stages at both
  // ends.
  const alertsByStage = groupAlertsByStage(graph, loops);
  const marks = new Map<string, StageMark>();
  for (const { id, ativo } of graph.nos) {
    const alerts = alertsByStage.get(id) ?? [];
    // Red wins over yellow. A stage whose only alert is a `FORMULARIO_DESTINO_INATIVO` of level
    // "warning" turns red here, although that alert is counted among the warnings.
    if (!ativo || alerts.some(isStageErrorAlert)) marks.set(id, 'error');
    else if (alerts.length > 0) marks.set(id, 'warning');
  }
  return {
    errors,
    warnings,
    loops,
    returns: findAuthorizedReturns(graph),
    count: errors.length + warnings.length + loops.length,
    alertsByStage,
    marks,
  };
}

/**
 * Accepts a cycle or a connection, as both name their two ends alike. An empty name is replaced by
 * the code, so the name is blank only if both are.
 */
function buildLoop(way: FlowConnection | FlowCycle, connectionId: string, mensagem: string): FlowLoop {
  const { origem_id, origem_codigo, origem_nome, destino_id, destino_codigo, destino_nome } = way;
  return {
    ...{ origem_id, origem_codigo, origem_nome: origem_nome || origem_codigo },
    ...{ destino_id, destino_codigo, destino_nome: destino_nome || destino_codigo },
    mensagem,
    connectionId,
  };
}

const isReturnCycle = ({ tipo }: FlowCycle) => tipo === 'RETORNO_TAREFA_ANTERIOR';

/** Not every loop is listed in `ciclos`: some are only marked on their connection. */
function findUnauthorizedLoops({ ciclos, arestas }: FlowGraph): FlowLoop[] {
  const listed = ciclos
    .filter((cycle) => !isReturnCycle(cycle))
    .map((cycle) => {
      const text = cycle.mensagem || cycle.descricao || 'Ciclo inesperado não autorizado detectado';
      return buildLoop(cycle, cycle.acao_id, text);
    });
  // Skips a connection whose id a listed cycle already carries, so that the same loop isn't
  // counted twice. Only ids are compared: a second looping connection between the same stages is
  // still reported.
  const drawn = arestas
    .filter(
      (connection) =>
        isUnauthorizedLoop(connection) && !listed.some(({ connectionId }) => connectionId === connection.id),
    )
    .map((connection) => {
      const text = `Ciclo recursivo detectado em ${getStageCodeOrName(connection, 'origem')} → ${getStageCodeOrName(connection, 'destino')}`;
      return buildLoop(connection, connection.id, text);
    });
  return [...listed, ...drawn];
}

/**
 * The return flag outweighs the cycle flag: a connection with both is an intended return, not a
 * loop.
 */
export const isUnauthorizedLoop = ({ is_ciclo, retornar_tarefa_anterior }: FlowConnection) =>
  is_ciclo && !retornar_tarefa_anterior;

function findAuthorizedReturns({ ciclos, arestas }: FlowGraph): FlowLoop[] {
  const listed = ciclos.filter(isReturnCycle).map((cycle) => {
    const text = cycle.mensagem || cycle.descricao || 'Retorno operacional autorizado';
    return buildLoop(cycle, cycle.acao_id, text);
  });
  // Besides the id, the same pair of stages is enough to skip a connection here. If a return from
  // C to A is listed, other return connections from C to A add nothing. `is_ciclo` plays no part.
  const drawn = arestas
    .filter(
      ({ id, origem_id, destino_id, retornar_tarefa_anterior }) =>
        retornar_tarefa_anterior &&
        !listed.some(
          (loop) =>
            loop.connectionId === id || (loop.origem_id === origem_id && loop.destino_id === destino_id),
        ),
    )
    .map((connection) => {
      const text = `Retorno operacional configurado para ${connection.destino_nome || connection.destino_codigo}`;
      return buildLoop(connection, connection.id, text);
    });
  return [...listed, ...drawn];
}

/**
 * Alerts are added in a fixed order: those of the process, those of connections, then loops. The
 * order matters, since the first alert with a given message is kept and later ones are dropped.
 */
function groupAlertsByStage({ alertas, arestas }: FlowGraph, loops: FlowLoop[]): Map<string, FlowAlert[]> {
  const byStage = new Map<string, FlowAlert[]>();
  function addAlert(stageId: string, alert: FlowAlert) {
    if (!stageId) return;
    const known = byStage.get(stageId) ?? [];
    // Compares by message only, within one stage. A new array is stored each time, so a list that
    // was read before doesn't change.
    if (!known.some(({ mensagem }) => mensagem === alert.mensagem)) byStage.set(stageId, [...known, alert]);
  }
  for (const alert of alertas) addAlert(getStageIdOfAlert(alert), alert);
  // if a connection has an error, both of its stages show it, so its loop needs no further alert
  const connectionsWithErrors = new Set<string>();
  for (const { id, origem_id, destino_id, alertas: own } of arestas) {
    for (const alert of own.filter(isStageErrorAlert)) {
      // Only real errors silence the loop's alert below. The warning about an unavailable form
      // marks both stages too, but says nothing about a loop.
      if (isErrorAlert(alert)) connectionsWithErrors.add(id);
      addAlert(origem_id, alert);
      addAlert(destino_id, alert);
    }
  }
  for (const { origem_id, destino_id, connectionId, mensagem } of loops) {
    if (connectionsWithErrors.has(connectionId)) continue;
    const alert: FlowAlert = {
      ...{ tipo: 'CICLO', nivel: 'error', formulario_id: origem_id, acao_id: connectionId },
      ...{ entidade_tipo: 'acao', entidade_id: connectionId, mensagem },
    };
    // If a loop leads from a stage to itself, the second call finds the same message and adds
    // nothing.
    addAlert(origem_id, alert);
    addAlert(destino_id, alert);
  }
  return byStage;
}

/**
 * An alert about something other than a stage, or without an entity id, falls back to the stage in
 * `formulario_id`.
 */
const getStageIdOfAlert = ({ entidade_tipo, entidade_id, formulario_id }: FlowAlert) =>
  (entidade_tipo === 'etapa' && entidade_id) || formulario_id;

/** Returns the element that an alert is about; null if it isn't shown. */
export function findElementOfAlert(
  alert: FlowAlert,
  { nos, arestas, acoes_alvo }: FlowGraph,
): Selection | null {
  const { entidade_tipo, entidade_id, acao_id, formulario_id } = alert;
  const among = (list: readonly { id: string }[], id: string) => list.some((item) => item.id === id);
  // An action found in neither list doesn't end the search: the checks of `acao_id` and
  // `formulario_id` below still apply.
  if (entidade_tipo === 'acao') {
    if (among(arestas, entidade_id)) return { kind: 'connection', id: entidade_id };
    if (among(acoes_alvo, entidade_id)) return { kind: 'targetAction', id: entidade_id };
  }
  if (entidade_tipo === 'grupo' && entidade_id) {
    // A group has no element of its own, so the first connection that belongs to it stands for it.
    const waiting = arestas.find(({ convergencia_grupo_id }) => convergencia_grupo_id === entidade_id);
    if (waiting) return { kind: 'connection', id: waiting.id };
  }
  if (entidade_tipo === 'etapa' && among(nos, entidade_id)) return { kind: 'stage', id: entidade_id };
  if (among(arestas, acao_id)) return { kind: 'connection', id: acao_id };
  return among(nos, formulario_id) ? { kind: 'stage', id: formulario_id } : null;
}
