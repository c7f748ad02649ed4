/** Who may carry out an execution at a target, as far as the phone knows: those nearest to the target first. */
import {
  type ExecutorOrigin,
  type ExecutorPlace,
  executorOrigins,
  nearestExecutorsFirst,
} from '../../../form/executorOrder';
import type { ExecutorChoice } from '../../../form/records/planningRecords';

export interface EligibleExecutor extends ExecutorChoice {
  /** Every reason why this person is offered. */
  origens: ExecutorOrigin[];
  /** The best of them. */
  destaque: ExecutorOrigin;
}

export interface ExecutorQuestion {
  target: ExecutorPlace['target'] & { id?: string };
  currentUser: { id?: string; nome?: string; codigo_identificacao?: string | null };
}

export function deriveEligibleExecutorsOffline({
  target,
  currentUser,
  visibleExecutors,
}: ExecutorQuestion & { visibleExecutors: readonly ExecutorChoice[] }): EligibleExecutor[] {
  const known = new Map<string, ExecutorChoice>();
  for (const executor of [...visibleExecutors, asExecutor(currentUser)]) {
    const id = idOf(executor);
    if (id && !known.has(id)) known.set(id, executor);
  }
  const place = { target, userId: idOf(currentUser) };
  const eligible = [...known].map(([id, executor]) => {
    const origens = executorOrigins(id, place);
    return { ...executor, id, origens, destaque: origens[0] ?? 'HIERARQUIA' };
  });
  return nearestExecutorsFirst(eligible, place);
}

const idOf = ({ id }: { id?: string }) => String(id ?? '').trim();

function asExecutor(user: ExecutorQuestion['currentUser']): ExecutorChoice {
  const { id = '', nome = 'Usuário', codigo_identificacao: code = null } = user;
  return {
    id,
    usuario_id: id,
    nome,
    codigo_identificacao: code,
    identificacao_label: code ? `${code} - ${nome}` : nome,
  };
}
