/** Indexes a revision of a process, to draw it and to find its problems. */
import { computeStageOrder, type Step } from '../../../form/processes/stageOrder';
import type { ProcessRevisionGraph, ProcessStage } from '../../../form/records/processRecords';
import { groupBy } from '../../../text/data/groupBy';

export interface RevisionIndex {
  revision: ProcessRevisionGraph;
  stages: Map<string, ProcessStage>;
  entry?: ProcessStage;
  /**
   * Transitions by the stage where they begin. Returns to earlier stages and old transitions without `modo` are left
   * out.
   */
  stepsFrom: Map<string, Step[]>;
  /** Ids of stages to which a transition leads. */
  entered: Set<string>;
  levels: Map<string, number>;
  /** Ids of transitions that close a loop. */
  backward: Set<string>;
}

export function indexProcessRevision(revision: ProcessRevisionGraph): RevisionIndex {
  const stages = new Map(revision.nos.map((stage) => [stage.id, stage]));
  const entry = stages.get(revision.revisao.entrada_etapa_id);
  const steps = revision.arestas
    .filter(({ modo }) => modo === 'NORMAL')
    .map(({ id, etapa_origem_id, etapa_destino_id }) => ({
      id,
      from: etapa_origem_id,
      to: etapa_destino_id,
    }));
  return {
    revision,
    stages,
    entry,
    stepsFrom: groupBy(steps, ({ from }) => from),
    entered: new Set(steps.map(({ to }) => to)),
    ...computeStageOrder([...stages.keys()], entry ? [entry.id] : [], steps),
  };
}

export const isStageFormAvailable = (stage: ProcessStage) =>
  stage.formulario_ativo && !stage.formulario_excluido;

export const isEntryStage = ({ revision }: RevisionIndex, stage: ProcessStage) =>
  stage.entrada || stage.id === revision.revisao.entrada_etapa_id;
