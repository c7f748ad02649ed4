import { signedIn } from '../../access';
import { findAssignment, reassignExecution } from '../../executions/creation/assignment';
import { cancelExecution, checkedReason, deleteExecution } from '../../executions/ending';
import { storedBytes } from '../../executions/filling/media';
import { executionPdf, pdfNameOf } from '../../executions/report/executionPdf';
import { findExecution, operatorWith } from '../../executions/rights';
import { structureOf } from '../../executions/structure';
import { timelineFor } from '../../executions/timeline';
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

  api.guarded('GET /execucoes/:id/estrutura', signedIn, (caller, { params, query }) => ({
    data: structureOf(findExecution(data, caller, params.id).record, query.modo === 'relatorio'),
  }));

  api.guarded('GET /execucoes/:id/timeline', signedIn, (caller, { params }) => ({
    data: timelineFor(data, caller, findExecution(data, caller, params.id)),
  }));

  api.guarded('GET /execucoes/:id/revisao', signedIn, (caller, { params }) => ({
    data: findExecution(data, caller, params.id).revisao,
  }));

  api.guarded('GET /execucoes/:id/pdf', signedIn, async (caller, { params }, reply) => {
    const execution = findExecution(data, caller, params.id);
    if (execution.record.status === 'PENDENTE' || execution.record.status === 'EM_ANDAMENTO') {
      throw conflict('O PDF fica disponível depois da finalização.');
    }
    const file = storedBytes(clock, await executionPdf(execution));
    return sendDownload(reply, file, pdfNameOf(execution));
  });

  api.guarded('PATCH /execucoes/:id', operatorWith('EXECUCOES_ALTERAR'), (caller, { params, body }) => {
    const execution = findExecution(data, caller, params.id);
    const { record } = execution;
    const members = new Body(body);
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
    return { data: record };
  });

  api.guarded('POST /execucoes/:id/cancelar', operatorWith('EXECUCOES_CANCELAR'), (caller, request) => {
    const execution = findExecution(data, caller, request.params.id);
    cancelExecution(
      service,
      caller,
      execution,
      checkedReason(new Body(request.body).value('motivo_cancelamento')),
    );
  });

  api.guarded('DELETE /execucoes/:id', operatorWith('EXECUCOES_CANCELAR'), (caller, { params }) => {
    deleteExecution(caller, findExecution(data, caller, params.id));
  });
}
