/** Builds a sample process from a short description of its stages and transitions. */
import type {
  ProcessRevisionGraph,
  ProcessTargetAction,
  ProcessTransition,
} from '../../../../src/form/records/processRecords';
import type { Portal } from '../../data/backendData';
import type { Form, Process } from '../../data/forms';
import type { SampleRandom } from '../random';

export interface ProcessDraft {
  nome: string;
  runtime_version?: number;
  /** Name and form of each stage; the process starts with the first. */
  stages: [nome: string, form: Form][];
  transitions: TransitionDraft[];
  /**
   * The position in this whole list, counted from 1, becomes `ordem`; it does not restart for each
   * stage.
   */
  targetActions?: [stage: string, tipo: ProcessTargetAction['tipo']][];
}

/**
 * Fields given here are spread last over the defaults, so a draft can set `modo` to 'RETORNO' or
 * even null, while an omitted one stays 'NORMAL'.
 */
interface TransitionDraft extends Partial<ProcessTransition> {
  from: string;
  to: string;
  /** Transitions of the same group wait for each other before the next stage starts. */
  group?: string;
}

/** Returns the only revision of the new process. */
export function addProcess(
  portal: Portal,
  random: SampleRandom,
  draft: ProcessDraft,
): Process['revisoes'][number] {
  const { nome, runtime_version = 1, stages, transitions, targetActions = [] } = draft;
  const nos = stages.map(([name, form], index) => ({
    id: random.id(),
    nome: name,
    formulario_id: form.id,
    entrada: index === 0,
    formulario_ativo: form.ativo,
    formulario_excluido: form.excluido,
  }));
  // Names are the only link between drafts and ids. A repeated name finds the first such stage,
  // and an unknown one throws before the process is stored.
  const stageId = (name: string) => {
    const stage = nos.find((candidate) => candidate.nome === name);
    if (!stage) throw new Error(`There is no stage "${name}".`);
    return stage.id;
  };
  const process = { id: random.id(), nome, situacao: 'ATIVO' as const };
  const revisionId = random.id();
  // The Map leaves one entry per group, and its last `to` wins, so transitions of a group must
  // share a destination: six arrivals with group 'Entrega' get one `grupo_id`. The filter drops
  // the entry of transitions without a group.
  const groups = [...new Map(transitions.map(({ group, to }) => [group, to]))]
    .filter(([group]) => group)
    .map(([group, to]) => ({ group, grupo_id: random.id(), etapa_destino_id: stageId(to) }));
  const groupId = (name: string) => groups.find(({ group }) => group === name)?.grupo_id ?? '';

  const grafo: ProcessRevisionGraph = {
    processo: { nome },
    revisao: { entrada_etapa_id: nos[0]?.id ?? '', runtime_version, vigente: true, estado: 'PUBLICADA' },
    nos,
    arestas: transitions.map(({ from, to, group, ...details }) => ({
      id: details.id ?? random.id(),
      etapa_origem_id: stageId(from),
      etapa_destino_id: stageId(to),
      modo: 'NORMAL',
      ordem: 1,
      ativa: true,
      automacao_ativa: true,
      automacao_id: details.automacao_id ?? random.id(),
      convergencia: group ? [{ grupo_id: groupId(group), papel: 'CHEGADA' }] : [],
      ...details,
    })),
    acoes_alvo: targetActions.map(([stage, tipo], index) => ({
      id: random.id(),
      etapa_origem_id: stageId(stage),
      ordem: index + 1,
      tipo,
      ativa: true,
      automacao_ativa: true,
    })),
    convergencias: groups.map(({ grupo_id, etapa_destino_id }) => ({ grupo_id, etapa_destino_id })),
    alertas: [],
  };
  const revision = { id: revisionId, grafo };
  // The stored process and the caller hold the same revision object, so changes made to `grafo`
  // after this call reach the portal too.
  portal.processos.set(process.id, { ...process, revisoes: [revision] });
  return revision;
}
