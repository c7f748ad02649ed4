/** Problems of a process that the server doesn't report, so they are detected in the browser. */
import { isStageReachable } from '../../../form/processes/stageOrder';
import type { FlowAlert, ProcessTransition } from '../../../form/records/processRecords';
import { isEntryStage, isStageFormAvailable, type RevisionIndex } from './revisionIndex';

/**
 * The entry stage is left out, as it needs no connection that leads to it. `formulario_id` holds
 * the id of the stage here, not that of its form.
 */
export function findUnreachableStages(revisionIndex: RevisionIndex): FlowAlert[] {
  return revisionIndex.revision.nos
    .filter((stage) => !isEntryStage(revisionIndex, stage) && !revisionIndex.entered.has(stage.id))
    .map(({ id, nome }) => ({
      tipo: 'ETAPA_INALCANCAVEL',
      nivel: 'warning',
      formulario_id: id,
      acao_id: '',
      entidade_tipo: 'etapa',
      entidade_id: id,
      mensagem: `A etapa "${nome}" não recebe conexões da entrada do processo.`,
    }));
}

/**
 * The checks don't exclude each other, so one transition can yield several alerts, in the order of
 * the code.
 */
export function findTransitionProblems(
  revisionIndex: RevisionIndex,
  transition: ProcessTransition,
): FlowAlert[] {
  const { revision, stages, stepsFrom, backward } = revisionIndex;
  const { id, modo, etapa_origem_id: from, etapa_destino_id: to } = transition;
  const destination = stages.get(to);
  // Used if the destination doesn't exist or has an empty name.
  const name = destination?.nome || 'Etapa Destino';
  const finding = (tipo: string, nivel: FlowAlert['nivel'], formulario_id: string, mensagem: string) => ({
    tipo,
    nivel,
    formulario_id,
    acao_id: id,
    entidade_tipo: 'acao',
    entidade_id: id,
    mensagem,
  });
  const findings: FlowAlert[] = [];
  // This alert belongs to the destination, while the others below belong to the stage where the
  // transition starts.
  if (destination && !isStageFormAvailable(destination)) {
    const text = `O formulário de destino da etapa "${destination.nome}" está indisponível.`;
    findings.push(finding('FORMULARIO_DESTINO_INATIVO', 'warning', to, text));
  }
  // A return is valid if the normal flow leads from its destination to its origin again. With A to
  // B to C, a return from C to A passes, but one from A to C fails.
  if (modo === 'RETORNO' && !isStageReachable(stepsFrom, to, from)) {
    const text = `Retorno operacional inválido: o destino "${name}" não alcança a origem via fluxo normal.`;
    findings.push(finding('RETORNO_SEM_ALCANCE', 'error', from, text));
  }
  // Strictly null: undefined means that the server sends no modes, which is no problem. Inactive
  // transitions and revisions below version 2 are accepted too.
  if (modo === null && transition.ativa && revision.revisao.runtime_version >= 2) {
    const text = `Transição para "${name}" sem modo definido (modo nulo).`;
    findings.push(finding('TRANSICAO_AUSENTE', 'warning', from, text));
  }
  if (backward.has(id)) {
    const text = `Ciclo progressivo não autorizado detectado na transição para "${name}".`;
    findings.push(finding('CICLO_AUTOMACAO', 'error', from, text));
  }
  return findings;
}
