/** Whether a listed target can be selected, and which executor it would get. */
import type { TargetChoice } from '../../../client/records/targetChoice';

export const isSelectable = ({ selecionavel }: TargetChoice) => selecionavel !== false;

export function unavailabilityText(target: TargetChoice): string | null {
  if (isSelectable(target)) return null;
  return target.indisponibilidade?.mensagem || 'Indisponível para este modo de executor.';
}

export const resolvedExecutorText = ({ executor_resolvido }: TargetChoice) =>
  executor_resolvido?.identificacao_label ?? '';
