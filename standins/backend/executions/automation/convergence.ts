/**
 * Automation actions that wait for several executions at one target: when all have ended, they create the next
 * execution together.
 */
import type { AutomationAction } from '../../../../src/form/authoring/automationRecords';
import type { ExecutionStatus } from '../../../../src/form/records/executionRecords';
import { groupBy } from '../../../../src/text/data/groupBy';
import type { Portal } from '../../data/backendData';
import type { ActionOutcome, Execution, TimelineEvent } from '../../data/executions';
import { Failure } from '../../http/failures';
import type { Service } from '../../service';
import { toExecutionRef } from '../references';
import { computeDueDate } from './dueDates';
import { createFollowUpExecution } from './followUps';

/**
 * An outcome that still waits, with all that is needed to release it. The outcome and the event
 * are the stored objects themselves, so changing them changes the timeline.
 */
interface WaitingAction {
  execution: Execution;
  action: AutomationAction;
  outcome: ActionOutcome;
  event: TimelineEvent;
}

/**
 * Rejected and cancelled executions count as ended too, so they don't block the others for good.
 */
const ENDED: readonly ExecutionStatus[] = ['FINALIZADA', 'REPROVADA', 'CANCELADA'];

/** Call this whenever an execution has ended. Only executions at the same target wait for each other. */
export function completeWaitingActions(service: Service, portal: Portal, ended: Execution): void {
  // Collected before anything is created, so executions that one group creates don't hold up the
  // next group in the same run.
  const executionsAtTarget = [...portal.execucoes.values()].filter(
    ({ record }) => record.alvo_id === ended.record.alvo_id,
  );
  const waiting = executionsAtTarget.flatMap((execution) => findWaitingActions(portal, execution));
  const groups = groupBy(
    waiting,
    ({ action }) => `${action.convergencia_grupo_id} ${action.formulario_destino_id}`,
  );
  for (const group of groups.values()) {
    // The participants named by any action in the group count for all of it. If prices and audit
    // are named and an audit is still pending here, nothing is released.
    const forms = group.flatMap(({ action }) => action.convergencia_participante_formulario_ids ?? []);
    // a form without executions at this target isn't waited for
    const isDone = executionsAtTarget.every(
      ({ record }) => ENDED.includes(record.status) || !forms.includes(record.formulario_id),
    );
    if (isDone) completeActionGroup(service, portal, group);
  }
}

function findWaitingActions({ formularios }: Portal, execution: Execution): WaitingAction[] {
  const actions = formularios.get(execution.record.formulario_id)?.automacao?.acoes ?? [];
  return execution.eventos.flatMap((event) =>
    (event.acoes ?? []).flatMap((outcome) => {
      // Outcomes name their action by id. If the form no longer has that action, the outcome is
      // passed over.
      const action = actions.find(({ id }) => id === outcome.acao_id);
      return action && outcome.aguardando_convergencia ? [{ execution, action, outcome, event }] : [];
    }),
  );
}

function completeActionGroup(service: Service, portal: Portal, group: WaitingAction[]): void {
  // Without a finishing time an execution sorts first, so it becomes the last cause only if none
  // has a time.
  const finishedAt = ({ execution }: WaitingAction) => execution.record.finalizado_em ?? '';
  // The order matters: the last cause sets the due date and the assignee of the new execution.
  const causes = group.sort((a, b) => finishedAt(a).localeCompare(finishedAt(b)));
  const last = causes.at(-1);
  if (!last) return;
  // Collected once and then copied to each outcome, so that all members of the group tell the
  // same. The waiting flag is cleared even if creation fails, so the group isn't tried again.
  const change: Partial<ActionOutcome> = { aguardando_convergencia: false, status: 'CONCLUIDO' };
  try {
    const day = computeDueDate(service.clock, last.action, last.execution);
    const { record } = createFollowUpExecution(service, portal, causes, day);
    Object.assign(change, { convergencia_liberada: true, execucao_relacionada: toExecutionRef(record) });
  } catch (failure) {
    // Only a Failure is an expected refusal that is recorded as such. Other errors are passed on,
    // and the outcomes stay waiting.
    if (!(failure instanceof Failure)) throw failure;
    change.status = 'FALHOU';
  }
  for (const { outcome, event } of causes) {
    Object.assign(outcome, change);
    // The event was stored as completed while its action waited, so a late failure has to be added
    // to it.
    if (change.status === 'FALHOU') event.status = 'FALHOU';
  }
}
