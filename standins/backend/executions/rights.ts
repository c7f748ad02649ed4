/** Which executions a user may see, fill and finish. */
import { canSeeExecutionStatus, isOpenExecutionStatus } from '../../../src/form/access/executionAccess';
import { visibleReviewStatuses } from '../../../src/form/access/reviewAccess';
import { type AccessRule, type Caller, findPortalLink, hasPermission } from '../access';
import type { BackendData } from '../data/backendData';
import type { Execution } from '../data/executions';
import { conflict, Failure, forbidden } from '../http/failures';
import { subordinateIds } from './hierarchy';

/** Users with a global role manage the platform and can't work in a Portal. */
export const isOperator: AccessRule = ({ account }) => account.papeis_globais.length === 0;

export const operatorWith =
  (code: string): AccessRule =>
  (caller) =>
    isOperator(caller) && hasPermission(code)(caller);

/** A user of a Portal with their permissions. Unlike `Caller`, they needn't be signed in. */
type Person = Pick<Caller, 'account' | 'portal' | 'permissions'>;

export type Reach = 'PROPRIAS' | 'EQUIPE' | 'TODAS';

const PLANNING = ['EXECUCOES_CRIAR_LOTE', 'EXECUCOES_IMPORTAR', 'EXECUCOES_ALTERAR'];

const REACHES: Reach[] = ['PROPRIAS', 'EQUIPE', 'TODAS'];

/** Scopes that the user may choose from (own, team, all), the narrowest first. */
export const reachesOf = (caller: Person): Reach[] =>
  REACHES.slice(0, REACHES.indexOf(reachOf('EXECUCOES', caller)) + 1);

function reachOf(area: 'EXECUCOES' | 'REVISOES', { account, portal, permissions }: Person): Reach {
  if (permissions.includes('*')) return 'TODAS';
  const given = REACHES.findLast((scope) => permissions.includes(`${area}_ESCOPO_${scope}`));
  if (given) return given;
  const isOutsideTree = !findPortalLink(account, portal)?.equipes.length;
  return isOutsideTree && PLANNING.some((code) => permissions.includes(code)) ? 'TODAS' : 'EQUIPE';
}

/** Tests whether an execution is within the user's scope. The user's team is looked up only once for a whole list. */
function withinReach(data: BackendData, caller: Person, reach: Reach): (execution: Execution) => boolean {
  const { account, portal } = caller;
  const people = reach === 'EQUIPE' ? subordinateIds(data, portal, account) : new Set<string>();
  people.add(account.id);
  return ({ record }) =>
    reach === 'TODAS' || people.has(record.usuario_id) || people.has(record.executor_real_usuario_id ?? '');
}

export function visibleTo(
  data: BackendData,
  caller: Caller,
  reach = reachOf('EXECUCOES', caller),
): (execution: Execution) => boolean {
  const isWithinReach = withinReach(data, caller, reach);
  return (execution) =>
    canSeeExecutionStatus(execution.record.status, (code) => hasPermission(code)(caller)) &&
    isWithinReach(execution);
}

export function reviewsOpenTo(data: BackendData, caller: Person): (execution: Execution) => boolean {
  const isWithinReach = withinReach(data, caller, reachOf('REVISOES', caller));
  const statuses: readonly string[] = visibleReviewStatuses(caller.permissions);
  return (execution) => {
    const { revisao } = execution;
    if (!revisao) return false;
    const isReviewer = revisao.revisor_usuario_id === caller.account.id;
    return isReviewer || (statuses.includes(revisao.status) && isWithinReach(execution));
  };
}

export const mayOpenReview = (data: BackendData, caller: Person, execution: Execution): boolean =>
  reviewsOpenTo(data, caller)(execution);

/** Throws "not found" also if the user may not see the execution. */
export function findExecution(data: BackendData, caller: Caller, id: string): Execution {
  const execution = caller.portal.execucoes.get(id);
  const isOwn = [execution?.record.usuario_id, execution?.record.executor_real_usuario_id].includes(
    caller.account.id,
  );
  if (!execution || !(isOwn || visibleTo(data, caller)(execution))) throw executionNotFound();
  return execution;
}

export const executionNotFound = () => new Failure(404, 'EXECUTION_NOT_FOUND', 'Execução não encontrada.');

export function mayFill(caller: Caller, { record }: Execution): boolean {
  const mayStart = record.status !== 'PENDENTE' || hasPermission('EXECUCOES_INICIAR')(caller);
  return isOperator(caller) && hasPermission('EXECUCOES_RESPONDER')(caller) && mayStart;
}

export function mayFinish(caller: Caller, execution: Execution): boolean {
  const isRunning = execution.record.status === 'EM_ANDAMENTO';
  return (
    isOperator(caller) &&
    hasPermission('EXECUCOES_FINALIZAR')(caller) &&
    (isRunning || mayFill(caller, execution))
  );
}

/** For every request that changes answers or files. */
export function assertMayFill(caller: Caller, execution: Execution): void {
  if (!mayFill(caller, execution)) throw forbidden();
}

export function assertOpen({ record }: Execution): void {
  if (!isOpenExecutionStatus(record.status)) {
    throw conflict('Esta execução não pode mais ser preenchida.', 'EXECUTION_NOT_OPEN');
  }
}
