/** Which executions a user may see, fill and finish. */
import { canSeeExecutionStatus, isOpenExecutionStatus } from '../../../src/form/access/executionAccess';
import { visibleReviewStatuses } from '../../../src/form/access/reviewAccess';
import { type AccessRule, type Caller, findPortalLink, hasPermission } from '../access';
import type { BackendData } from '../data/backendData';
import type { Execution } from '../data/executions';
import { conflict, Failure, forbidden } from '../http/failures';
import { listSubordinateIds } from './hierarchy';

/** Users with a global role manage the platform and can't work in a Portal. */
export const isPortalUser: AccessRule = ({ account }) => account.papeis_globais.length === 0;

/**
 * Takes the code first and the caller later, so the result can be passed on wherever an
 * `AccessRule` is expected.
 */
export const isPortalUserWith =
  (code: string): AccessRule =>
  (caller) =>
    isPortalUser(caller) && hasPermission(code)(caller);

/** A user of a Portal with their permissions. Unlike `Caller`, they needn't be signed in. */
type UserInPortal = Pick<Caller, 'account' | 'portal' | 'permissions'>;

export type Scope = 'PROPRIAS' | 'EQUIPE' | 'TODAS';

const PLANNING_PERMISSIONS = ['EXECUCOES_CRIAR_LOTE', 'EXECUCOES_IMPORTAR', 'EXECUCOES_ALTERAR'];

/**
 * The order from narrow to wide matters: `listAllowedScopes` cuts the list after the user's scope,
 * and `scopeOf` searches it from the end.
 */
const SCOPES: Scope[] = ['PROPRIAS', 'EQUIPE', 'TODAS'];

/** Scopes that the user may choose from (own, team, all), the narrowest first. */
export const listAllowedScopes = (caller: UserInPortal): Scope[] =>
  SCOPES.slice(0, SCOPES.indexOf(scopeOf('EXECUCOES', caller)) + 1);

/**
 * Finds the widest scope. An explicit permission wins over the fallback: with
 * EXECUCOES_ESCOPO_PROPRIAS and EXECUCOES_ESCOPO_EQUIPE the result is EQUIPE, even for a planner
 * without a team.
 */
function scopeOf(area: 'EXECUCOES' | 'REVISOES', { account, portal, permissions }: UserInPortal): Scope {
  if (permissions.includes('*')) return 'TODAS';
  const given = SCOPES.findLast((scope) => permissions.includes(`${area}_ESCOPO_${scope}`));
  if (given) return given;
  // True both without a link to the Portal and with a link that has no teams. For such planners
  // EQUIPE would contain little more than themselves, so they get TODAS.
  const isOutsideTree = !findPortalLink(account, portal)?.equipes.length;
  return isOutsideTree && PLANNING_PERMISSIONS.some((code) => permissions.includes(code))
    ? 'TODAS'
    : 'EQUIPE';
}

/** Tests whether an execution is within the user's scope. The user's team is looked up only once for a whole list. */
function createScopeFilter(
  data: BackendData,
  caller: UserInPortal,
  scope: Scope,
): (execution: Execution) => boolean {
  const { account, portal } = caller;
  // The hierarchy is only searched for EQUIPE. PROPRIAS needs just the user's own id, and TODAS
  // doesn't look at the set.
  const people = scope === 'EQUIPE' ? listSubordinateIds(data, portal, account) : new Set<string>();
  people.add(account.id);
  // An execution counts for the person it is assigned to and also for the one who really carried
  // it out.
  return ({ record }) =>
    scope === 'TODAS' || people.has(record.usuario_id) || people.has(record.executor_real_usuario_id ?? '');
}

/**
 * Both tests must pass, so even TODAS doesn't reveal a status that the user's permissions exclude.
 * A scope that is passed in is used as it is, without comparing it with `listAllowedScopes`.
 */
export function createVisibilityFilter(
  data: BackendData,
  caller: Caller,
  scope = scopeOf('EXECUCOES', caller),
): (execution: Execution) => boolean {
  const isWithinReach = createScopeFilter(data, caller, scope);
  return (execution) =>
    canSeeExecutionStatus(execution.record.status, (code) => hasPermission(code)(caller)) &&
    isWithinReach(execution);
}

export function createReviewFilter(
  data: BackendData,
  caller: UserInPortal,
): (execution: Execution) => boolean {
  // Uses the scope for reviews, which can be wider or narrower than the one for executions.
  const isWithinReach = createScopeFilter(data, caller, scopeOf('REVISOES', caller));
  const statuses: readonly string[] = visibleReviewStatuses(caller.permissions);
  return (execution) => {
    const { revisao } = execution;
    if (!revisao) return false;
    // The named reviewer sees the review in any status and outside their scope, too. Everybody
    // else needs both the status and the scope.
    const isReviewer = revisao.revisor_usuario_id === caller.account.id;
    return isReviewer || (statuses.includes(revisao.status) && isWithinReach(execution));
  };
}

/**
 * Builds a whole filter for one execution. For a list, create the filter once instead, as each
 * call may look up the team again.
 */
export const canOpenReview = (data: BackendData, caller: UserInPortal, execution: Execution): boolean =>
  createReviewFilter(data, caller)(execution);

/** Throws "not found" also if the user may not see the execution. */
export function findExecution(data: BackendData, caller: Caller, id: string): Execution {
  const execution = caller.portal.execucoes.get(id);
  // Own executions skip the tests of status and scope. If there is no execution, the list holds
  // only undefined and matches nobody.
  const isOwn = [execution?.record.usuario_id, execution?.record.executor_real_usuario_id].includes(
    caller.account.id,
  );
  if (!execution || !(isOwn || createVisibilityFilter(data, caller)(execution))) throw executionNotFound();
  return execution;
}

export const executionNotFound = () => new Failure(404, 'EXECUTION_NOT_FOUND', 'Execução não encontrada.');

/**
 * An execution that hasn't begun also needs the permission to start. Whether the status still
 * allows answers is a separate question, which `assertExecutionOpen` settles.
 */
export function canFillExecution(caller: Caller, { record }: Execution): boolean {
  const mayStart = record.status !== 'PENDENTE' || hasPermission('EXECUCOES_INICIAR')(caller);
  return isPortalUser(caller) && hasPermission('EXECUCOES_RESPONDER')(caller) && mayStart;
}

/**
 * A running execution can be finished without the permission to answer. In any other status the
 * user must be able to fill it as well: with EXECUCOES_FINALIZAR alone, EM_ANDAMENTO passes and
 * CORRECAO_SOLICITADA doesn't.
 */
export function canFinishExecution(caller: Caller, execution: Execution): boolean {
  const isRunning = execution.record.status === 'EM_ANDAMENTO';
  return (
    isPortalUser(caller) &&
    hasPermission('EXECUCOES_FINALIZAR')(caller) &&
    (isRunning || canFillExecution(caller, execution))
  );
}

/** For every request that changes answers or files. */
export function assertCanFill(caller: Caller, execution: Execution): void {
  if (!canFillExecution(caller, execution)) throw forbidden();
}

/**
 * Fails with a conflict rather than "forbidden", since it depends on the execution and not on the
 * user.
 */
export function assertExecutionOpen({ record }: Execution): void {
  if (!isOpenExecutionStatus(record.status)) {
    throw conflict('Esta execução não pode mais ser preenchida.', 'EXECUTION_NOT_OPEN');
  }
}
