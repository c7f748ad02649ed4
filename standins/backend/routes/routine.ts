/** The routine: a worker's list of executions to do, and a reviewer's list of reviews. */
import { isOpenExecutionStatus } from '../../../src/form/access/executionAccess';
import { canWorkReviewQueue } from '../../../src/form/access/reviewAccess';
import { type Caller, signedIn } from '../access';
import { subordinateIds } from '../executions/hierarchy';
import { visibleTo } from '../executions/rights';
import { reviewRoutineRow, routineRow, workRightsOf } from '../field/routineRows';
import type { Api } from '../http/api';

export function addRoutineRoutes(api: Api): void {
  const { data } = api.service;

  const teamOf = ({ portal, account }: Caller) => subordinateIds(data, portal, account);

  /** The caller, and for the scope of the team also all subordinates. */
  const userIdsInScope = (scope: string | undefined, caller: Caller) =>
    new Set([caller.account.id, ...(scope === 'EQUIPE' ? teamOf(caller) : [])]);

  api.guarded('GET /execucoes/minha-rotina/escopos', signedIn, (caller) => {
    const hasSubordinates = teamOf(caller).size > 0;
    return { data: { allowed: hasSubordinates ? ['PROPRIAS', 'EQUIPE'] : ['PROPRIAS'], hasSubordinates } };
  });

  api.guarded('GET /execucoes/minha-rotina', signedIn, (caller, { query }) => {
    const people = userIdsInScope(query.escopo, caller);
    const isVisible = visibleTo(data, caller);
    const rights = workRightsOf(caller);
    const rows = [...caller.portal.execucoes.values()]
      .filter(({ record }) => people.has(record.usuario_id) && isOpenExecutionStatus(record.status))
      .filter(isVisible)
      .map(({ record }) => routineRow(rights, record));
    return listResponse(rows);
  });

  api.guarded('GET /execucoes/minha-rotina/revisoes', signedIn, (caller, { query }) => {
    if (!canWorkReviewQueue(caller.permissions)) return listResponse([]);
    const people = userIdsInScope(query.escopo, caller);
    const rows = [...caller.portal.execucoes.values()].flatMap(({ record, revisao }) =>
      revisao && people.has(revisao.revisor_usuario_id) ? reviewRoutineRow(record, revisao) : [],
    );
    return listResponse(rows);
  });
}

/** Returns null in place of an empty list. */
const listResponse = (rows: object[]) => ({ data: rows.length > 0 ? rows : null });
