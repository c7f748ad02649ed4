/**
 * A batch creates one execution of a form for each of many targets, with one executor for all or one for each. Changing
 * an earlier choice resets the targets and executors that depend on it.
 */
import type { TargetChoice } from '../../../../client/records/targetChoice';
import type { BatchResult } from '../../../../form/records/planningRecords';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';
import { activeTargetResponsibles, isPrincipal } from '../../../targets/targetResponsibles';
import type { ExecutorMode } from '../../targetSelection/offered/selectionSource';
import type { FilteredTargetSelection } from '../../targetSelection/selectionState';
import type { Schedule } from '../schedule';
import type { BatchRequest } from './batchRequests';

export interface BatchPlan extends Schedule {
  formId: string;
  executorMode: ExecutorMode | '';
  /** The executor for all targets. */
  executorId: string;
  /** Executor ids by target id, if each target has its own executor. */
  executorByTarget: Record<string, string>;
  targets: TargetChoice[];
  /** Selects all results of a filter instead of single `targets`. */
  capture: FilteredTargetSelection | null;
}

export interface Batch {
  plan: BatchPlan;
  errors: FieldErrors;
  /** The server's result if some executions weren't created. The next change resets it. */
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

export function createEmptyBatch(today: string): Batch {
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

export function batchPlanReducer(batch: Batch, action: BatchAction): Batch {
  const { plan } = batch;
  if (action.type === 'foundIncomplete') return { ...batch, errors: action.errors };
  const changed = getBatchPlanChanges(plan, action);
  // on blur, fields report their unchanged value again, which must not reset the result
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

function getBatchPlanChanges(plan: BatchPlan, action: PlanChange): Partial<BatchPlan> {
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
      return { ...replaceBatchTargets(plan, action.targets), capture: action.capture };
    case 'targetRemoved':
      return replaceBatchTargets(
        plan,
        plan.targets.filter(({ id }) => id !== action.id),
      );
    case 'targetExecutorChosen':
      return { executorByTarget: { ...plan.executorByTarget, [action.id]: action.executorId } };
    case 'principalsChosen': {
      const executorByTarget = { ...plan.executorByTarget, ...action.executors };
      return { executorByTarget, targets: moveTargetsToTop(plan.targets, ({ id }) => !executorByTarget[id]) };
    }
    case 'partlyCreated': {
      const { total_criados, falhas } = action.result;
      // deselects targets that may have an execution by now: if the batch is sent again, they would get a second one
      const failed = new Set(falhas.map(({ alvo_id }) => alvo_id.toLowerCase()));
      const isLeft = ({ id }: TargetChoice) => total_criados === 0 || failed.has(id.toLowerCase());
      return {
        ...replaceBatchTargets(plan, plan.targets.filter(isLeft)),
        capture: null,
        sentMoment: undefined,
      };
    }
  }
}

function replaceBatchTargets({ executorByTarget }: BatchPlan, targets: TargetChoice[]) {
  const ids = new Set(targets.map(({ id }) => id));
  return {
    targets,
    executorByTarget: Object.fromEntries(Object.entries(executorByTarget).filter(([id]) => ids.has(id))),
  };
}

/** Moves targets that need attention to the top, as a few are hard to find among hundreds. */
export function moveTargetsToTop(
  targets: TargetChoice[],
  isFirst: (target: TargetChoice) => boolean,
): TargetChoice[] {
  return targets.toSorted((a, b) => Number(isFirst(b)) - Number(isFirst(a)));
}

/** `counted` is the server's latest number of results, as it may have changed since the filter was selected. */
export function countBatchTargets({ targets, capture }: BatchPlan, counted?: number): number {
  if (!capture) return targets.length;
  return counted ?? Math.max(0, capture.total - capture.excludedIds.length);
}

/** Sorts all ids, as the server only recognises a retry if it is exactly the same request. */
export function buildBatchRequest(plan: BatchPlan): BatchRequest {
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

/** For each target without an executor, returns its main responsible if `offered` contains that person. */
export function mapTargetsToMainResponsibles(
  plan: BatchPlan,
  offered: ReadonlySet<string>,
): Record<string, string> {
  return Object.fromEntries(
    plan.targets.flatMap((target) => {
      if (plan.executorByTarget[target.id]) return [];
      const principal = activeTargetResponsibles(target).find(isPrincipal)?.usuario_id ?? '';
      return offered.has(principal) ? [[target.id, principal]] : [];
    }),
  );
}
