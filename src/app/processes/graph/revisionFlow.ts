/** Converts a revision of a process from the server's format to the graph that the viewer draws. */
import { targetActionLabel } from '../../../form/processes/targetActionLabels';
import type {
  FlowAlert,
  FlowConnection,
  FlowCycle,
  FlowForm,
  FlowGraph,
  FlowStage,
  FlowTargetAction,
  ProcessRevisionGraph,
  ProcessStage,
  ProcessTargetAction,
  ProcessTransition,
} from '../../../form/records/processRecords';
import { groupBy } from '../../../text/data/groupBy';
import { findTransitionProblems, findUnreachableStages } from './localAlerts';
import {
  indexProcessRevision,
  isEntryStage,
  isStageFormAvailable,
  type RevisionIndex,
} from './revisionIndex';
import { convertServerAlerts, findAlertsOfAction } from './serverAlerts';

/**
 * Label and flag are separate because they follow different conditions and can disagree.
 */
export interface RevisionBadge {
  label: string;
  isInForce: boolean;
}

export function buildRevisionBadge({ revisao: { vigente, estado } }: ProcessRevisionGraph): RevisionBadge {
  // Either condition is enough for the label: with `vigente` false and `estado` 'PUBLICADA' it is
  // 'Versão em vigor', while `isInForce` stays false.
  const isPublished = vigente || estado === 'PUBLICADA';
  return { label: isPublished ? 'Versão em vigor' : 'Rascunho', isInForce: vigente };
}

/** `formId` is the form from which the viewer was opened: the stages that use it are marked. */
export function buildRevisionGraph(revision: ProcessRevisionGraph, formId: string): FlowGraph {
  const revisionIndex = indexProcessRevision(revision);
  const { nos, arestas, acoes_alvo } = revision;
  const sent = convertServerAlerts(revision);
  // One list of problems per transition, in the order of `arestas`, so that `found[index]` below
  // belongs to the same transition. Filtering or sorting either list would attach problems to the
  // wrong connection.
  const found = arestas.map((transition) => findTransitionProblems(revisionIndex, transition));
  const connections = arestas.map((transition, index) =>
    buildConnection(revisionIndex, transition, [
      ...findAlertsOfAction(sent, transition.id, transition.convergencia),
      ...(found[index] ?? []),
    ]),
  );
  // Without an indexed entry stage, the first stage stands in. `entry` is then undefined only if
  // the revision has no stages.
  const entry = revisionIndex.entry ?? nos[0];
  // If several stages use the form, the first one counts as selected; if none does, the entry
  // stage.
  const selected = nos.find(({ formulario_id }) => formulario_id === formId) ?? entry;
  // Fills the two required forms of a revision without stages, under the name of the process.
  // Their fixed ids match no node.
  const nobody = { codigo: '', nome: revision.processo.nome, ativo: true };
  return {
    formulario_origem: entry ? buildStageForm(entry) : { id: 'origem', ...nobody },
    formularios_raiz: entry ? [buildStageForm(entry)] : [],
    formulario_selecionado: selected ? buildStageForm(selected) : { id: 'selecionado', ...nobody },
    modo: 'cadeia',
    profundidade_maxima: 20,
    nos: buildStages(revisionIndex, formId),
    arestas: connections,
    acoes_alvo: acoes_alvo.map((action) =>
      buildTargetAction(revisionIndex, action, findAlertsOfAction(sent, action.id)),
    ),
    ciclos: [...revisionIndex.backward].flatMap((id) => {
      // Looks in the finished connections, because they already hold the stage names that the
      // description of the cycle quotes. An id without a connection adds no cycle.
      const connection = connections.find((candidate) => candidate.id === id);
      return connection ? [buildCycle(connection)] : [];
    }),
    alertas: [...sent, ...findUnreachableStages(revisionIndex), ...found.flat()],
  };
}

/**
 * The id is that of the stage, not of its form. Two stages with the same form thus stay two nodes,
 * and connections can refer to either.
 */
const buildStageForm = (stage: ProcessStage): FlowForm => ({
  id: stage.id,
  // stages of a process have no code
  codigo: '',
  nome: stage.nome,
  ativo: isStageFormAvailable(stage),
});

function buildStages(revisionIndex: RevisionIndex, formId: string): FlowStage[] {
  const { nos, arestas, acoes_alvo } = revisionIndex.revision;
  // Each stage is counted in its own group: if three stages share a form, all three get a
  // `formulario_reuso` of 3.
  const sameForm = groupBy(nos, ({ formulario_id }) => formulario_id);
  // Counts transitions of every `modo`, including returns and old ones, unlike `stepsFrom` in the
  // index.
  const transitions = groupBy(arestas, ({ etapa_origem_id }) => etapa_origem_id);
  const targetActions = groupBy(acoes_alvo, ({ etapa_origem_id }) => etapa_origem_id);
  return nos.map((stage) => {
    const total_acoes_criar_execucao = transitions.get(stage.id)?.length ?? 0;
    const total_acoes_alvo = targetActions.get(stage.id)?.length ?? 0;
    return {
      ...buildStageForm(stage),
      automacao_id: '',
      is_raiz: isEntryStage(revisionIndex, stage),
      is_selecionado: stage.formulario_id === formId,
      // a stage without an incoming connection is in the first column
      nivel: revisionIndex.levels.get(stage.id) ?? 0,
      total_acoes: total_acoes_criar_execucao + total_acoes_alvo,
      total_acoes_criar_execucao,
      total_acoes_alvo,
      exige_revisao_superior: false,
      formulario_id: stage.formulario_id,
      formulario_reuso: sameForm.get(stage.formulario_id)?.length ?? 1,
    };
  });
}

/**
 * `||` also replaces an empty name, not just a missing stage.
 */
const getOriginStageFields = ({ stages }: RevisionIndex, id: string) => ({
  origem_id: id,
  origem_codigo: '',
  origem_nome: stages.get(id)?.nome || 'Etapa Origem',
});

function buildConnection(
  revisionIndex: RevisionIndex,
  transition: ProcessTransition,
  alertas: FlowAlert[],
): FlowConnection {
  const { id, modo, ordem, ativa, automacao_ativa, convergencia } = transition;
  const { convergencias } = revisionIndex.revision;
  const destination = revisionIndex.stages.get(transition.etapa_destino_id)?.nome;
  const arrival = convergencia.find(({ papel }) => papel === 'CHEGADA');
  // Without an arrival this normally finds nothing and gives -1, so the group id and name below
  // become empty. A group at index 1 is named 'Convergência AND (2)'.
  const group = convergencias.findIndex(({ grupo_id }) => grupo_id === arrival?.grupo_id);
  // Returns are marked as cycles here, because the index orders only 'NORMAL' transitions and
  // passes no return on to the search for loops.
  const isReturn = modo === 'RETORNO';
  const created = modo === null ? 'Criar Execução (Legada)' : 'Criar Execução';
  return {
    id,
    ...getOriginStageFields(revisionIndex, transition.etapa_origem_id),
    destino_id: transition.etapa_destino_id,
    destino_codigo: '',
    destino_nome: destination || 'Etapa Destino',
    ordem,
    tipo: 'CRIAR_EXECUCAO',
    tipo_rotulo: isReturn ? `Retornar para ${destination || 'etapa anterior'}` : created,
    ativa,
    automacao_ativa,
    aguardar_convergencia: arrival !== undefined,
    retornar_tarefa_anterior: isReturn,
    convergencia_grupo_id: convergencias[group]?.grupo_id ?? '',
    convergencia_grupo_nome: group < 0 ? '' : `Convergência AND (${group + 1})`,
    is_ciclo: isReturn || revisionIndex.backward.has(id),
    alertas,
  };
}

function buildTargetAction(
  revisionIndex: RevisionIndex,
  { id, etapa_origem_id, ordem, tipo, ativa, automacao_ativa }: ProcessTargetAction,
  alertas: FlowAlert[],
): FlowTargetAction {
  return {
    id,
    ...getOriginStageFields(revisionIndex, etapa_origem_id),
    ordem,
    tipo,
    tipo_rotulo: targetActionLabel(tipo),
    ativa,
    automacao_ativa,
    classificacao: null,
    alertas,
  };
}

/**
 * The path holds just the two ends of the transition that closes the loop, not the stages between
 * them. A transition from a stage to itself gives the same id twice.
 */
function buildCycle(connection: FlowConnection): FlowCycle {
  const { origem_id, origem_codigo, origem_nome, destino_id, destino_codigo, destino_nome } = connection;
  return {
    ...{ origem_id, origem_codigo, origem_nome, destino_id, destino_codigo, destino_nome },
    acao_id: connection.id,
    caminho: [origem_id, destino_id],
    descricao: `Ciclo progressivo não autorizado entre "${origem_nome}" e "${destino_nome}".`,
    tipo: '',
    mensagem: '',
  };
}
