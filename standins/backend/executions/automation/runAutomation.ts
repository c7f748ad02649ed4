/** Runs the automation of a form after an execution is finished and, if required, approved. */
import type { ExecutionRef } from '../../../../src/client/records/automation';
import type { AutomationAction } from '../../../../src/form/authoring/automationRecords';
import type { Portal } from '../../data/backendData';
import type { ActionOutcome, Execution } from '../../data/executions';
import { Failure } from '../../http/failures';
import type { Service } from '../../service';
import { addTargetEvent } from '../../targets/history';
import { toExecutionRef } from '../references';
import { addTimelineEvent } from '../timeline';
import { applyTargetAction } from './applyTargetAction';
import { buildConditionOutcome } from './conditions';
import { completeWaitingActions } from './convergence';
import { computeDueDate, findTriggeredActions } from './dueDates';
import { createFollowUpExecution } from './followUps';

/**
 * Names the entry both in the execution's timeline and in the target's history. In the timeline it
 * also serves as the mark that the actions have run.
 */
const AUTOMATION_EVENT = 'AUTOMACAO_APOS_FINALIZACAO';

/**
 * The order matters: runActions first records this execution's own waiting actions, and
 * completeWaitingActions then finds them in the timeline. The second step is needed even if this
 * form has no automation, since others may be waiting for this execution.
 */
export function runAutomation(service: Service, portal: Portal, execution: Execution): void {
  runActions(service, portal, execution);
  completeWaitingActions(service, portal, execution);
}

/** If an action fails, the others run all the same. */
function runActions(service: Service, portal: Portal, execution: Execution): void {
  const actions = findTriggeredActions(portal, execution);
  // An execution that already has the event isn't processed again, so repeated finishing creates
  // no second set of follow-ups.
  if (actions.length === 0 || execution.eventos.some(({ tipo }) => tipo === AUTOMATION_EVENT)) return;
  // Runs one after another in the form's order, numbered from 1.
  const acoes = actions.map((action, index) => runAction(service, portal, execution, action, index + 1));
  const author = { portal, account: null };
  // Actions that still wait don't count as failed, so an event with only those is CONCLUIDO for
  // now.
  const status = acoes.some((outcome) => outcome.status === 'FALHOU') ? 'FALHOU' : 'CONCLUIDO';
  addTimelineEvent(service, execution, author, AUTOMATION_EVENT, { status, acoes });

  const target = portal.alvos.get(execution.record.alvo_id);
  // The target's history gets only what really changed the target: created executions and failed
  // actions are left out.
  const changes = acoes.filter(({ tipo, status }) => tipo !== 'CRIAR_EXECUCAO' && status === 'CONCLUIDO');
  if (target && changes.length > 0) {
    const efetuado_por_execucao = toExecutionRef(execution.record);
    addTargetEvent(service, target, author, AUTOMATION_EVENT, { acoes: changes, efetuado_por_execucao });
  }
}

function runAction(
  service: Service,
  portal: Portal,
  execution: Execution,
  action: AutomationAction,
  ordem: number,
): ActionOutcome {
  const { tipo, formulario_destino_id = '', classificacao_id = '' } = action;
  const isOrder = tipo === 'CRIAR_EXECUCAO';
  // Computed for all actions, but used only by those that create an execution.
  const data_programada = computeDueDate(service.clock, action, execution);
  // Starts out as a success; the returns below replace what turns out differently. The condition
  // is described now, with the value observed at this moment.
  const outcome: ActionOutcome = {
    ordem,
    tipo,
    status: 'CONCLUIDO',
    formulario_nome: portal.formularios.get(formulario_destino_id)?.nome ?? null,
    classificacao_nome: portal.classificacoes.get(classificacao_id)?.nome ?? null,
    execucao_relacionada: null,
    aguardando_convergencia: false,
    convergencia_liberada: false,
    retorno_nova_rodada: action.retornar_tarefa_anterior ?? false,
    programacao: isOrder ? { data_programada, modo: action.programacao_modo } : null,
    condicao: buildConditionOutcome(execution.record, action.condicao),
  };
  if (isOrder && action.aguardar_convergencia) {
    const acao_id = action.id;
    // Nothing is created yet. The action's id is stored because completeWaitingActions needs it to
    // find the action again; it computes the due date anew when the group is released.
    return { ...outcome, acao_id, status: 'AGUARDANDO_CONVERGENCIA', aguardando_convergencia: true };
  }
  try {
    const execucao_relacionada = applyAction(service, portal, execution, action, data_programada);
    return { ...outcome, execucao_relacionada };
  } catch (failure) {
    // A refusal becomes a failed outcome, so the next actions still run. Any other error ends the
    // run before the timeline event is added.
    if (!(failure instanceof Failure)) throw failure;
    return { ...outcome, status: 'FALHOU' };
  }
}

function applyAction(
  service: Service,
  portal: Portal,
  execution: Execution,
  action: AutomationAction,
  day: string,
): ExecutionRef | null {
  if (action.tipo === 'CRIAR_EXECUCAO') {
    // A single cause, so the new execution refers to this one alone as its origin.
    return toExecutionRef(createFollowUpExecution(service, portal, [{ execution, action }], day).record);
  }
  applyTargetAction(portal, execution, action);
  // Changing the target creates no execution that the outcome could refer to.
  return null;
}
