/**
 * A batch while it is planned: one execution of a form for each of many targets, for one person or for one each. Who
 * and where depends on what was chosen before, so a change takes with it whatever may no longer fit.
 */
import type { TargetChoice } from '../../../../client/records/targetChoice';
import type { BatchResult } from '../../../../form/records/planningRecords';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import { activeTargetResponsibles, isPrincipal } from '../../../targets/targetResponsibles';
import type { ExecutorMode } from '../../targetSelection/offered/selectionSource';
import type { FilteredTargetSelection } from '../../targetSelection/selectionState';
import type { Schedule } from '../schedule';
import type { BatchRequest } from './batchExchange';

export interface BatchPlan extends Schedule {
  formId: string;
  executorMode: ExecutorMode | '';
  /** Who gets everything. */
  executorId: string;
  /** Or who gets which target. */
  executorByTarget: Record<string, string>;
  targets: TargetChoice[];
  /** Stands for all that a filter finds, in place of single targets. */
  capture: FilteredTargetSelection | null;
}

export interface Batch {
  plan: BatchPlan;
  errors: FieldErrors;
  /** What became of the batch when not all of it could be created. It is gone with the next change. */
  result: BatchResult | null;
}

export type BatchAction =
  | { type: 'formChosen'; formId: string }
  | { type: 'scheduled'; schedule: Partial<Schedule> }
  | { type: 'modeChosen'; executorMode: ExecutorMode }
  | { type: 'executorChosen'; executorId: string }
  | { type: 'targetsChosen'; targets: TargetChoice[]; capture: FilteredTargetSelection | null }
  | { type: 'targetRemoved'; id: string }
  | { type: 'targetExecutorChosen'; id: string; executorId: string }
  | { type: 'principalsChosen'; executors: Record<string, string> }
  | { type: 'foundIncomplete'; errors: FieldErrors }
  | { type: 'partlyCreated'; result: BatchResult };

const NO_TARGETS = { targets: [], executorByTarget: {}, capture: null };

export function emptyBatch(today: string): Batch {
  const schedule = {
    scheduledDate: today,
    scheduledTime: '',
    isDateUnreadable: false,
    isTimeUnreadable: false,
  };
  return {
    plan: { formId: '', ...schedule, executorMode: '', executorId: '', ...NO_TARGETS },
    errors: {},
    result: null,
  };
}

export function changeBatch(batch: Batch, action: BatchAction): Batch {
  const { plan } = batch;
  if (action.type === 'foundIncomplete') return { ...batch, errors: action.errors };
  const changed = changesOf(plan, action);
  // a field that is only left says its value once more
  if (Object.entries(changed).every(([name, value]) => plan[name as keyof BatchPlan] === value)) {
    return batch;
  }
  return {
    plan: { ...plan, ...changed },
    errors: Object.fromEntries(
      Object.entries(batch.errors).filter(([name]) => !Object.hasOwn(changed, name)),
    ),
    result: action.type === 'partlyCreated' ? action.result : null,
  };
}

type PlanChange = Exclude<BatchAction, { type: 'foundIncomplete' }>;

function changesOf(plan: BatchPlan, action: PlanChange): Partial<BatchPlan> {
  switch (action.type) {
    case 'formChosen':
      return { formId: action.formId, executorMode: '', executorId: '', ...NO_TARGETS };
    case 'scheduled':
      return action.schedule;
    case 'modeChosen':
      return { executorMode: action.executorMode, executorId: '', ...NO_TARGETS };
    case 'executorChosen':
      return { executorId: action.executorId, ...NO_TARGETS };
    case 'targetsChosen':
      return { ...withTargets(plan, action.targets), capture: action.capture };
    case 'targetRemoved':
      return withTargets(
        plan,
        plan.targets.filter(({ id }) => id !== action.id),
      );
    case 'targetExecutorChosen':
      return { executorByTarget: { ...plan.executorByTarget, [action.id]: action.executorId } };
    case 'principalsChosen': {
      const executorByTarget = { ...plan.executorByTarget, ...action.executors };
      return { executorByTarget, targets: withFirst(plan.targets, ({ id }) => !executorByTarget[id]) };
    }
    case 'partlyCreated': {
      const { total_criados, falhas } = action.result;
      // whatever is still chosen may be sent again: nothing is that was created, or may have been
      const failed = new Set(falhas.map(({ alvo_id }) => alvo_id.toLowerCase()));
      const isLeft = ({ id }: TargetChoice) => total_criados === 0 || failed.has(id.toLowerCase());
      return {
        ...withTargets(plan, plan.targets.filter(isLeft)),
        capture: null,
        sentMoment: undefined,
      };
    }
  }
}

function withTargets({ executorByTarget }: BatchPlan, targets: TargetChoice[]) {
  const ids = new Set(targets.map(({ id }) => id));
  return {
    targets,
    executorByTarget: Object.fromEntries(Object.entries(executorByTarget).filter(([id]) => ids.has(id))),
  };
}

/** Puts the targets that need attention before the others: nobody would find a few among hundreds. */
export function withFirst(
  targets: TargetChoice[],
  isFirst: (target: TargetChoice) => boolean,
): TargetChoice[] {
  return targets.toSorted((a, b) => Number(isFirst(b)) - Number(isFirst(a)));
}

/** A filter may find others by now than when it was chosen: what the server has `counted` since then holds. */
export function targetCount({ targets, capture }: BatchPlan, counted?: number): number {
  if (!capture) return targets.length;
  return counted ?? Math.max(0, capture.total - capture.excludedIds.length);
}

/** The same for the same plan, in whatever order its targets were chosen: the server compares what is sent again. */
export function batchRequest(plan: BatchPlan): BatchRequest {
  const { capture, executorByTarget } = plan;
  const ids = plan.targets.map(({ id }) => id).sort();
  return {
    formulario_id: plan.formId,
    executor_modo: plan.executorMode,
    data_programada_data: plan.scheduledDate,
    data_programada_hora: plan.scheduledTime || null,
    alvo_ids: ids,
    ...(capture && {
      selecao_alvos_modo: 'FILTRO_ATUAL',
      filtros_alvos: capture.filters,
      alvo_ids_excluidos: capture.excludedIds.toSorted(),
    }),
    ...(plan.executorMode === 'EXECUTOR_SELECIONADO'
      ? { executor_id: plan.executorId }
      : {
          executores_por_alvo: ids.map((id) => ({ alvo_id: id, executor_id: executorByTarget[id] ?? '' })),
        }),
  };
}

/** For the targets that nobody has been chosen for yet: whoever is responsible for them, where they may do it. */
export function principalExecutors(plan: BatchPlan, offered: ReadonlySet<string>): Record<string, string> {
  return Object.fromEntries(
    plan.targets.flatMap((target) => {
      if (plan.executorByTarget[target.id]) return [];
      const principal = activeTargetResponsibles(target).find(isPrincipal)?.usuario_id ?? '';
      return offered.has(principal) ? [[target.id, principal]] : [];
    }),
  );
}
