/*
 * Serves a single execution: its record, structure, timeline, review and PDF, and the changes that
 * planners make to it. The handlers share one pattern: findExecution looks the id up for the
 * caller, and a helper then works on the result. That lookup is where access to the particular
 * execution is decided, since the reading routes merely ask for a signed-in caller. Routes that
 * change something ask for a permission as well.
 */
import { signedIn } from '../../access';
import { findAssignment, reassignExecution } from '../../executions/creation/assignment';
import { cancelExecution, deleteExecution, parseCancelReason } from '../../executions/ending';
import { toStoredFile } from '../../executions/filling/media';
import { createExecutionPdf, pdfFileNameOf } from '../../executions/report/executionPdf';
import { findExecution, isPortalUserWith } from '../../executions/rights';
import { buildExecutionStructure } from '../../executions/structure';
import { buildTimeline } from '../../executions/timeline';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { conflict } from '../../http/failures';
import { sendDownload } from '../../http/uploads';
import { targetAccessOf } from '../../targets/targetAccess';

export function addExecutionRoutes(api: Api): void {
  const { service } = api;
  const { data, clock } = service;

  api.guarded('GET /execucoes/:id', signedIn, (caller, { params }) => ({
    data: findExecution(data, caller, params.id).record,
  }));

  // The flag is true for modo=relatorio alone. Other values, or none, give the ordinary structure.
  api.guarded('GET /execucoes/:id/estrutura', signedIn, (caller, { params, query }) => ({
    data: buildExecutionStructure(findExecution(data, caller, params.id).record, query.modo === 'relatorio'),
  }));

  api.guarded('GET /execucoes/:id/timeline', signedIn, (caller, { params }) => ({
    data: buildTimeline(data, caller, findExecution(data, caller, params.id)),
  }));

  api.guarded('GET /execucoes/:id/revisao', signedIn, (caller, { params }) => ({
    data: findExecution(data, caller, params.id).revisao,
  }));

  api.guarded('GET /execucoes/:id/pdf', signedIn, async (caller, { params }, reply) => {
    const execution = findExecution(data, caller, params.id);
    // Both statuses that precede the end of the work are refused with a conflict. The check comes
    // before the PDF is built, so no work is wasted on a refused request.
    if (execution.record.status === 'PENDENTE' || execution.record.status === 'EM_ANDAMENTO') {
      throw conflict('O PDF fica disponível depois da finalização.');
    }
    // The PDF is built anew for each request and isn't kept on the execution, so it reflects the
    // data of that moment.
    const file = toStoredFile(clock, await createExecutionPdf(execution));
    return sendDownload(reply, file, pdfFileNameOf(execution));
  });

  api.guarded('PATCH /execucoes/:id', isPortalUserWith('EXECUCOES_ALTERAR'), (caller, { params, body }) => {
    const execution = findExecution(data, caller, params.id);
    const { record } = execution;
    const members = new Body(body);
    // Members that are left out or null keep their present value, so the complete combination is
    // examined even if one part changes. A body with just usuario_id, for example, checks the new
    // person against the present form and target. The request calls this member usuario_id, while
    // the assignment calls it executor_id.
    const assignment = findAssignment(
      data,
      caller.portal,
      {
        formulario_id: members.value('formulario_id') ?? record.formulario_id,
        alvo_id: members.value('alvo_id') ?? record.alvo_id,
        executor_id: members.value('usuario_id') ?? record.usuario_id,
      },
      targetAccessOf(data, caller).maySee,
    );
    reassignExecution(service, caller, execution, assignment);
    // This is the object taken from the execution before the reassignment, so the reply shows the
    // new values because they are written to it in place.
    return { data: record };
  });

  // Here the execution is looked up before the reason is parsed, so an unknown id is reported even
  // if the reason is bad too. The batch route does it the other way round.
  api.guarded('POST /execucoes/:id/cancelar', isPortalUserWith('EXECUCOES_CANCELAR'), (caller, request) => {
    const execution = findExecution(data, caller, request.params.id);
    cancelExecution(
      service,
      caller,
      execution,
      parseCancelReason(new Body(request.body).value('motivo_cancelamento')),
    );
  });

  // Deleting asks for the same permission as cancelling; there is no separate one.
  api.guarded('DELETE /execucoes/:id', isPortalUserWith('EXECUCOES_CANCELAR'), (caller, { params }) => {
    deleteExecution(caller, findExecution(data, caller, params.id));
  });
}
