/** Derives on the phone which users may carry out an execution at a target. Those responsible for it come first. */
import {
  type ExecutorContext,
  type ExecutorReason,
  listReasonsToSuggestExecutor,
  sortExecutorsByResponsibility,
} from '../../../form/executorOrder';
import type { ExecutorChoice } from '../../../form/records/planningRecords';

export interface EligibleExecutor extends ExecutorChoice {
  /** Every reason why this user is offered, the strongest first. */
  origens: ExecutorReason[];
  /** The strongest reason. */
  destaque: ExecutorReason;
}

export interface ExecutorQuery {
  target: ExecutorContext['target'] & { id?: string };
  currentUser: { id: string; nome?: string; codigo_identificacao?: string | null };
}

export function deriveEligibleExecutorsOffline({
  target,
  currentUser,
  visibleExecutors,
}: ExecutorQuery & { visibleExecutors: readonly ExecutorChoice[] }): EligibleExecutor[] {
  const known = new Map<string, ExecutorChoice>();
  for (const executor of [...visibleExecutors, toExecutor(currentUser)]) {
    if (!known.has(executor.id)) known.set(executor.id, executor);
  }
  const place = { target, userId: currentUser.id };
  const eligible = [...known.values()].map((executor) => {
    const origens = listReasonsToSuggestExecutor(executor.id, place);
    return { ...executor, origens, destaque: origens[0] ?? 'HIERARQUIA' };
  });
  return sortExecutorsByResponsibility(eligible, place);
}

function toExecutor(user: ExecutorQuery['currentUser']): ExecutorChoice {
  const { id, nome = 'Usuário', codigo_identificacao: code = null } = user;
  return {
    id,
    usuario_id: id,
    nome,
    codigo_identificacao: code,
    identificacao_label: code ? `${code} - ${nome}` : nome,
  };
}
