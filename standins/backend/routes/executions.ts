/** One execution as it is read, handed to somebody else, cancelled and deleted. */
import { signedIn } from '../access';
import { findAssignment, reassignExecution } from '../executions/assignment';
import { cancelExecution, deleteExecution } from '../executions/ending';
import { findExecution, operatorWith } from '../executions/rights';
import { structureOf } from '../executions/structure';
import type { Api } from '../http/api';
import { Body } from '../http/body';

/**
 * Each route first looks up its execution for the caller with findExecution, then leaves the work
 * to the helpers for assignment, ending and structure.
 */
export function executionRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;

  api.guarded('GET /execucoes/:id', signedIn, (caller, { params }) => ({
    data: findExecution(data, caller, params.id).record,
  }));

  api.guarded('GET /execucoes/:id/estrutura', signedIn, (caller, { params, query }) => ({
    data: structureOf(findExecution(data, caller, params.id).record, query.modo === 'relatorio'),
  }));

  api.guarded('PATCH /execucoes/:id', operatorWith('EXECUCOES_ALTERAR'), (caller, { params, body }) => {
    const execution = findExecution(data, caller, params.id);
    const { record } = execution;
    const members = new Body(body);
    // A member that is missing or null keeps its present value: a body with just 'usuario_id'
    // hands the same form and target to another person. The whole combination is then checked, not
    // just the changed part.
    const assignment = findAssignment(data, caller.portal, {
      formulario_id: members.value('formulario_id') ?? record.formulario_id,
      alvo_id: members.value('alvo_id') ?? record.alvo_id,
      executor_id: members.value('usuario_id') ?? record.usuario_id,
    });
    reassignExecution(service, caller, execution, assignment);
    // The record was taken before the change, so this answer relies on reassignExecution changing
    // that same object.
    return { data: record };
  });

  api.guarded('POST /execucoes/:id/cancelar', operatorWith('EXECUCOES_CANCELAR'), (caller, request) => {
    const execution = findExecution(data, caller, request.params.id);
    // The reason is read before cancelExecution runs, so a body refused for its reason leaves the
    // execution as it was.
    cancelExecution(service, caller, execution, new Body(request.body).text('motivo_cancelamento'));
  });

  // Deleting has no permission of its own; it asks for the same one as cancelling.
  api.guarded('DELETE /execucoes/:id', operatorWith('EXECUCOES_CANCELAR'), (caller, { params }) => {
    deleteExecution(caller, findExecution(data, caller, params.id));
  });
}
