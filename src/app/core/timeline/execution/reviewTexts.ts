/*
 * Words the review events of a history: who reviews now, why a review was dispensed with, and the
 * reason given for a decision. Both functions read plain fields of the event and signal that there
 * is nothing to show, one with an empty string and the other with null.
 */
import type { ExecutionEvent } from '../../../../client/records/executionEvents';

const DISPENSATIONS: Partial<Record<string, string>> = {
  REVISOR_NATURAL_SUBMETEU_EXECUCAO: 'porque o executor também seria o revisor hierárquico',
  EXECUTOR_ACIMA_REVISOR_NATURAL: 'porque o executor está acima do revisor natural na hierarquia',
  SEM_REVISOR_HIERARQUICO_ELEGIVEL:
    'porque não foi encontrado revisor hierárquico elegível para esta execução',
};

/** Describes who reviews now, or why nobody needs to; empty for other events. */
export function describeReviewerChange(event: ExecutionEvent): string {
  const { revisor_anterior_nome: before, revisor_novo_nome: after } = event;
  // Needs both names; with only one of them the sentence leaves out the change. The leading space
  // lets it follow the verb directly, as in "Revisor alterado de Ana para Bia."
  const change = before && after ? ` de ${before} para ${after}` : '';
  switch (event.tipo) {
    case 'REVISAO_ESCALADA':
      return `Revisão escalada${change || ' para o superior direto'}.`;
    case 'REVISAO_REATRIBUIDA':
      return `Revisor alterado${change}.`;
    case 'REVISAO_DISPENSADA': {
      // An unlisted or missing code gets the general reason.
      const reason = DISPENSATIONS[event.motivo_dispensa] ?? 'conforme a regra hierárquica configurada';
      return `Revisão dispensada ${reason}.`;
    }
    default:
      return '';
  }
}

/** Returns label and colour of the chip with the reason for a review decision. */
export function getReviewReasonChipProps({ tipo, motivo_codigo, motivo_nome }: ExecutionEvent) {
  // A code without a name gives no chip.
  if (!motivo_nome) return null;
  const colors = { REVISAO_APROVADA: 'success', REVISAO_REPROVADA: 'error' } as const;
  // 'F1' and "Foto" give "Motivo: [F1] Foto"; without a code it is "Motivo: Foto". Decisions other
  // than approval and rejection use the warning colour.
  return {
    label: `Motivo: ${motivo_codigo ? `[${motivo_codigo}] ` : ''}${motivo_nome}`,
    color: tipo in colors ? colors[tipo as keyof typeof colors] : ('warning' as const),
  };
}
