/** The routine: a worker's list of executions to do, and a reviewer's list of reviews. */
import { isOpenExecutionStatus } from '../../../src/form/access/executionAccess';
import { canWorkReviewQueue } from '../../../src/form/access/reviewAccess';
import { type Caller, signedIn } from '../access';
import { listSubordinateIds } from '../executions/hierarchy';
import { createVisibilityFilter } from '../executions/rights';
import { executionRightsOf, toReviewRoutineRows, toRoutineRow } from '../field/routineRows';
import type { Api } from '../http/api';

export function addRoutineRoutes(api: Api): void {
  const { data } = api.service;

  const teamOf = ({ portal, account }: Caller) => listSubordinateIds(data, portal, account);

  /** The caller, and for the scope of the team also all subordinates. */
  const userIdsInScope = (scope: string | undefined, caller: Caller) =>
    new Set([caller.account.id, ...(scope === 'EQUIPE' ? teamOf(caller) : [])]);

  api.guarded('GET /execucoes/minha-rotina/escopos', signedIn, (caller) => {
    // Decides only which scopes are offered. The lists below don't refuse `EQUIPE` from someone
    // without subordinates, who then simply gets their own rows.
    const hasSubordinates = teamOf(caller).size > 0;
    return { data: { allowed: hasSubordinates ? ['PROPRIAS', 'EQUIPE'] : ['PROPRIAS'], hasSubordinates } };
  });

  api.guarded('GET /execucoes/minha-rotina', signedIn, (caller, { query }) => {
    // A missing or unknown scope means only the caller.
    const people = userIdsInScope(query.escopo, caller);
    // The filter and the rights are prepared once per request and then used for all rows. Being in
    // scope isn't enough: an execution must also be open and pass the visibility filter.
    const isVisible = createVisibilityFilter(data, caller);
    const rights = executionRightsOf(caller);
    const rows = [...caller.portal.execucoes.values()]
      .filter(({ record }) => people.has(record.usuario_id) && isOpenExecutionStatus(record.status))
      .filter(isVisible)
      .map(({ record }) => toRoutineRow(rights, record));
    return listResponse(rows);
  });

  api.guarded('GET /execucoes/minha-rotina/revisoes', signedIn, (caller, { query }) => {
    // Someone who can't work the review queue gets the same response as someone with nothing to
    // review, not an error.
    if (!canWorkReviewQueue(caller.permissions)) return listResponse([]);
    const people = userIdsInScope(query.escopo, caller);
    // Matches on the reviewer, not on the worker who has the execution. An execution without a
    // review adds no row, while one with a review adds as many as `toReviewRoutineRows` returns.
    const rows = [...caller.portal.execucoes.values()].flatMap(({ record, revisao }) =>
      revisao && people.has(revisao.revisor_usuario_id) ? toReviewRoutineRows(record, revisao) : [],
    );
    return listResponse(rows);
  });
}

/** Returns null in place of an empty list. */
const listResponse = (rows: object[]) => ({ data: rows.length > 0 ? rows : null });
