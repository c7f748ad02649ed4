/** Executions that automation creates at the same target after another one is finished. */
import type { AutomationAction } from '../../../../src/form/authoring/automationRecords';
import type { BackendData, Portal } from '../../data/backendData';
import type { Execution } from '../../data/executions';
import type { Account } from '../../data/people';
import { mainResponsibleIdOf } from '../../data/targets';
import type { Service } from '../../service';
import { canExecuteForm, createExecution, findAssignment } from '../creation/assignment';
import { assignToProcess } from '../creation/assignToProcess';
import { notifyAssignees } from '../creation/notifyAssignees';
import { addMedia, toStoredFile } from '../filling/media';
import { listSuperiors } from '../hierarchy';
import { toExecutionRef } from '../references';
import { createExecutionPdf, pdfFileNameOf } from '../report/executionPdf';

/** A finished execution, and the action of its form that creates the next one. */
interface Cause {
  execution: Execution;
  /**
   * Its settings decide the form, the assignee and whether the origin's report is attached.
   */
  action: AutomationAction;
}

/** If there are several causes, the last one determines who gets the new execution. */
export function createFollowUpExecution(
  service: Service,
  portal: Portal,
  causes: readonly Cause[],
  day: string,
): Execution {
  const last = causes.at(-1);
  // A mistake in the calling code, therefore a plain Error: callers record only a Failure as a
  // failed action and pass this on.
  if (!last) throw new Error('Nothing asks for this execution.');
  const { action, execution: origin } = last;
  const { data, clock } = service;
  // The new execution stays at the origin's target; the form and the rule for the executor come
  // from the last cause's action.
  const assignment = findAssignment(
    data,
    portal,
    {
      formulario_id: action.formulario_destino_id,
      alvo_id: origin.record.alvo_id,
      executor_id: findFollowUpExecutor(data, portal, origin, action),
    },
    () => true,
  );
  // Used only with a single cause, where it tells a return for rework from an ordinary follow-up.
  const tipo_vinculo = action.retornar_tarefa_anterior ? 'RETORNO_RETRABALHO' : 'AUTOMACAO';
  // The account is null because automation creates the execution, not a user. A single cause is
  // recorded as execucao_origem, several as the list execucoes_origem, in the order of the causes.
  const execution = createExecution(
    service,
    { portal, account: null },
    assignment,
    { data_programada_data: day, data_programada_hora: null },
    causes.length > 1
      ? { execucoes_origem: causes.map((cause) => toExecutionRef(cause.execution.record)) }
      : { execucao_origem: { ...toExecutionRef(origin.record), tipo_vinculo } },
  );
  assignToProcess(portal, execution.record);
  notifyAssignees(service, [execution]);
  // Each cause decides for itself, so a joint execution can get the reports of some of its origins
  // and not of others.
  for (const cause of causes) {
    if (!cause.action.anexar_pdf_origem) continue;
    // not awaited, so the PDF is attached a moment later: finishing an execution doesn't wait for it
    createExecutionPdf(cause.execution)
      .then((bytes) => {
        // Runs after this function has returned, so callers get the execution without its PDF. If
        // making or adding the PDF fails, the error is only logged and the execution remains.
        const [nome_arquivo, arquivo] = [pdfFileNameOf(cause.execution), toStoredFile(clock, bytes)];
        addMedia(clock, execution, null, { tipo: 'ARQUIVO', nome_arquivo, client_upload_id: null, arquivo });
      })
      .catch(console.error);
  }
  return execution;
}

/**
 * Applies the action's rule for who gets the new execution. Null or undefined means that the rule
 * found nobody; it is left to findAssignment to deal with that.
 */
function findFollowUpExecutor(
  data: BackendData,
  portal: Portal,
  { record }: Execution,
  { designado_regra, designado_usuario_id, formulario_destino_id = '' }: AutomationAction,
): string | null | undefined {
  const form = portal.formularios.get(formulario_destino_id);
  const designated = data.accounts.get(record.usuario_id);
  // Checked here only to choose among superiors. The other rules return their user without asking
  // whether that user may execute the form.
  const mayReceive = (account: Account) => form !== undefined && canExecuteForm(portal, form, account);
  switch (designado_regra) {
    case 'USUARIO_ESPECIFICO':
      return designado_usuario_id;
    case 'RESPONSAVEL_PRINCIPAL_ALVO': {
      const target = portal.alvos.get(record.alvo_id);
      // Undefined if the target is gone or has no current main responsible user.
      return target && mainResponsibleIdOf(target);
    }
    case 'PRIMEIRO_SUPERIOR_DISPONIVEL':
      // Takes the first in the order of listSuperiors who may execute the form, so a superior
      // without that right is passed over for the next.
      return designated && listSuperiors(data, portal, designated).find(mayReceive)?.id;
    default:
      // Covers MESMO_DESIGNADO_ORIGEM and any rule not named above: the user of the origin keeps
      // the work.
      return record.usuario_id;
  }
}
