/** Whether a listed target can be selected, and which executor it would get. */
import type { TargetChoice } from '../../../client/records/targetChoice';

export const isTargetSelectable = ({ selecionavel }: TargetChoice) => selecionavel !== false;

export function getUnavailabilityReason(target: TargetChoice): string | null {
  if (isTargetSelectable(target)) return null;
  return target.indisponibilidade?.mensagem || 'Indisponível para este modo de executor.';
}

export const formatExecutorOfTarget = ({ executor_resolvido }: TargetChoice) =>
  executor_resolvido?.identificacao_label ?? '';
