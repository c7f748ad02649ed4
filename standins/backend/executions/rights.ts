/** Which executions somebody sees, and who may fill and finish one. */
import { canSeeExecutionStatus, isOpenExecutionStatus } from '../../../src/form/access/executionAccess';
import { visibleReviewStatuses } from '../../../src/form/access/reviewAccess';
import { type AccessRule, type Caller, findPortalLink, hasPermission } from '../access';
import type { BackendData } from '../data/backendData';
import type { Execution } from '../data/executions';
import { conflict, Failure, forbidden } from '../http/failures';
import { subordinateIds } from './hierarchy';

/** People with a global role look after the platform; they do none of a Portal's work. */
export const isOperator: AccessRule = ({ account }) => account.papeis_globais.length === 0;

export const operatorWith =
  (code: string): AccessRule =>
  (caller) =>
    isOperator(caller) && hasPermission(code)(caller);

/** Somebody in a Portal, also without a session. */
type Person = Pick<Caller, 'account' | 'portal' | 'permissions'>;

export type Reach = 'PROPRIAS' | 'EQUIPE' | 'TODAS';

const PLANNING = ['EXECUCOES_CRIAR_LOTE', 'EXECUCOES_IMPORTAR', 'EXECUCOES_ALTERAR'];

const REACHES: Reach[] = ['PROPRIAS', 'EQUIPE', 'TODAS'];

/** Up to the caller's own, the narrowest first. */
export const reachesOf = (caller: Person): Reach[] =>
  REACHES.slice(0, REACHES.indexOf(reachOf('EXECUCOES', caller)) + 1);

function reachOf(area: 'EXECUCOES' | 'REVISOES', { account, portal, permissions }: Person): Reach {
  if (permissions.includes('*')) return 'TODAS';
  const given = REACHES.findLast((scope) => permissions.includes(`${area}_ESCOPO_${scope}`));
  if (given) return given;
  const isOutsideTree = !findPortalLink(account, portal)?.equipes.length;
  return isOutsideTree && PLANNING.some((code) => permissions.includes(code)) ? 'TODAS' : 'EQUIPE';
}

/** Whether an execution lies within somebody's reach. The people there are looked up once for a whole list. */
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

/** The execution that a call names. For whoever may not know of it, it does not exist. */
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

/** For every call that changes what is filled in. */
export function assertMayFill(caller: Caller, execution: Execution): void {
  if (!mayFill(caller, execution)) throw forbidden();
}

export function assertOpen({ record }: Execution): void {
  if (!isOpenExecutionStatus(record.status)) {
    throw conflict('Esta execução não pode mais ser preenchida.', 'EXECUTION_NOT_OPEN');
  }
}
