/*
 * Changes an execution's target as one automation action demands, either its active state or its
 * list of classifications.
 */
import type { AutomationAction } from '../../../../src/form/authoring/automationRecords';
import type { Portal } from '../../data/backendData';
import type { Execution } from '../../data/executions';
import { notFound } from '../../http/failures';

export function applyTargetAction(portal: Portal, { record }: Execution, action: AutomationAction): void {
  const target = portal.alvos.get(record.alvo_id);
  const { tipo, classificacao_id = '' } = action;
  if (!target) throw notFound();
  if (tipo === 'ATIVAR_ALVO' || tipo === 'INATIVAR_ALVO') {
    target.ativo = tipo === 'ATIVAR_ALVO';
    return;
  }
  // Taking the id out first prevents duplicates: associating a with [a, b] gives [b, a].
  const others = target.classificacao_ids.filter((id) => id !== classificacao_id);
  if (tipo === 'ASSOCIAR_CLASSIFICACAO' && !portal.classificacoes.get(classificacao_id)?.ativo) {
    // Thrown before the assignment below, so a refused classification leaves the list as it was.
    throw notFound();
  }
  target.classificacao_ids = tipo === 'ASSOCIAR_CLASSIFICACAO' ? [...others, classificacao_id] : others;
}
