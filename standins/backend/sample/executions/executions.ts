/** Sample executions of the last three months and the next two weeks, in every status. */
import type { ExecutionStatus } from '../../../../src/form/records/executionRecords';
import { parseFormSnapshot } from '../../../../src/form/records/formRecords';
import { MINUTE } from '../../clock';
import type { BackendData } from '../../data/backendData';
import type { Form, FrozenForm } from '../../data/forms';
import type { Account } from '../../data/people';
import type { Target } from '../../data/targets';
import { buildExecution, targetResponsibleOf } from '../../executions/creation/buildExecution';
import { getFrozenForm } from '../../executions/creation/frozenForms';
import type { SampleFiles } from '../files';
import type { SampleForm } from '../forms/forms';
import type { Staff } from '../people/people';
import { SampleRandom } from '../random';
import { type SampleTime, toIsoTime, toLocalDate, toLocalTime } from '../time';
import { ExecutionSimulator } from './executionSimulator';
import { createFilling, type Filling } from './fillings';
import { addReview } from './reviews';

/**
 * Age in days of the oldest sample execution, which is the one at index 0.
 */
const DAYS_BACK = 90;
const FILLINGS_OF_EACH_FORM = 12;

type Period = 'long ago' | 'this week' | 'today' | 'ahead';

/** Status of the sample executions by due date. The executions of each worker get them in this order. */
const STATUSES_BY_PERIOD: Record<Period, ExecutionStatus[]> = {
  'long ago': [
    ...Array<ExecutionStatus>(5).fill('FINALIZADA'),
    'CANCELADA',
    ...Array<ExecutionStatus>(5).fill('FINALIZADA'),
    'REPROVADA',
  ],
  'this week': [
    'EM_ANDAMENTO',
    'CORRECAO_SOLICITADA',
    'AGUARDANDO_REVISAO',
    'FINALIZADA',
    'PENDENTE',
    'AGUARDANDO_REVISAO',
  ],
  today: ['PENDENTE', 'PENDENTE', 'EM_ANDAMENTO'],
  ahead: ['PENDENTE'],
};

/**
 * A due day of -8 is long ago, -7 to -1 are this week, 0 is today and 1 or later is ahead.
 */
function getDuePeriod(dueOn: number): Period {
  if (dueOn < 0) return dueOn < -7 ? 'long ago' : 'this week';
  return dueOn === 0 ? 'today' : 'ahead';
}

/** Statuses that only exist for forms with a review. */
const REVIEW_STATUSES: ExecutionStatus[] = ['AGUARDANDO_REVISAO', 'CORRECAO_SOLICITADA', 'REPROVADA'];

/**
 * An active form with the one frozen copy that all its executions share, and the answers made from
 * that copy.
 */
interface UsableForm {
  form: Form;
  frozen: FrozenForm;
  fillings: Filling[];
}

interface AssignedTarget {
  target: Target;
  worker: Account;
  /** Reviews what the worker finishes. */
  leader: Account;
}

/**
 * Creates `amount` executions and plays each one forward until it has the status drawn for it. The
 * status comes before the form, because only some forms fit some statuses. The events then follow
 * in the order creation, start, finish and review, and the loop moves on to the next execution as
 * soon as the status is reached.
 */
export function addExecutions(
  data: BackendData,
  staff: Staff,
  forms: SampleForm[],
  files: SampleFiles,
  amount: number,
  time: SampleTime,
): void {
  const { portal, planner } = staff;
  const random = new SampleRandom(`executions of ${portal.nome}`);
  const usable = forms.filter(({ form }) => form.ativo).map((sample) => prepare(sample, random));
  const reviewed = usable.filter(({ form }) => form.exige_revisao_superior);
  const assignedTargets = listAssignedTargets(data, staff);
  // One cycle serves the whole call. A new one inside the loop would start every worker at the
  // first status again.
  const drawStatus = createStatusCycle();

  for (let index = 0; index < amount; index++) {
    const { target, worker, leader } = random.pick(assignedTargets);
    // squared, so that most executions are recent
    const created = -DAYS_BACK * (1 - index / amount) ** 2;
    // Splits the age into a whole day and a time on that day. With an amount of 100, index 50
    // gives -90 * 0.25 = -22.5, so the day is -23 and the remaining half becomes 270 minutes after
    // 8:00, which is 12:30. The age stays below 0 for every index, so the newest executions are
    // created yesterday.
    const createdOn = Math.floor(created);
    const createdAt = time.at(createdOn, 8, Math.floor((created - createdOn) * 9 * 60));
    const dueOn = createdOn + random.between(1, 12);
    const due = time.at(dueOn, random.between(8, 16), random.pick([0, 30]));
    const status = drawStatus(worker, dueOn);
    // A form without a review could never reach a review status, since only `addReview` sets
    // those. The other statuses may fall on any active form.
    const { form, frozen, fillings } = random.pick(REVIEW_STATUSES.includes(status) ? reviewed : usable);
    const execution = buildExecution(data, portal, {
      id: random.id(),
      form,
      frozen,
      target,
      designated: worker,
      data_programada_data: toLocalDate(due),
      data_programada_hora: random.chance(0.6) ? toLocalTime(due) : null,
      created_at: toIsoTime(createdAt),
    });
    portal.execucoes.set(execution.record.id, execution);

    const simulator = new ExecutionSimulator(execution, portal, random, files);
    // An execution that is due later today would otherwise start in the future, so the start is at
    // least 45 minutes ago.
    const start = Math.min(due, time.now - 45 * MINUTE);
    simulator.addEvent('EXECUCAO_CRIADA', createdAt, planner, {
      responsavel_alvo: targetResponsibleOf(execution.record),
    });
    if (status === 'CANCELADA') simulator.cancel(createdAt + 40 * MINUTE, planner);
    // Cancelled executions stop here too, without a start or answers.
    if (status === 'PENDENTE' || status === 'CANCELADA') continue;
    simulator.start(start, worker);
    if (status === 'EM_ANDAMENTO') {
      simulator.answerFirstHalf(random.pick(fillings), start);
      continue;
    }
    simulator.finish(random.pick(fillings), start + random.between(20, 80) * MINUTE, worker);
    // Must follow `finish`, because the review is built from the finished execution and then sets
    // its final status. A finished execution of a form with a review gets one as well.
    if (form.exige_revisao_superior) addReview(simulator, status, worker, leader);
  }
}

function prepare({ form, drafts }: SampleForm, random: SampleRandom): UsableForm {
  // The answers are made from the frozen snapshot and not from the form, so that they match the
  // questions the executions hold.
  const frozen = getFrozenForm(form, form.updated_at, () => random.id());
  const fillings = Array.from({ length: FILLINGS_OF_EACH_FORM }, () =>
    createFilling(parseFormSnapshot(frozen.snapshot), drafts, random),
  );
  return { form, frozen, fillings };
}

/** Each active target with its worker and the worker's leader. */
function listAssignedTargets(data: BackendData, { portal, crews }: Staff): AssignedTarget[] {
  return [...portal.alvos.values()].flatMap((target) => {
    // Only the first responsible of a target counts as its worker.
    const worker = data.accounts.get(target.responsaveis[0]?.usuario_id ?? '');
    // `includes` compares objects, so the crews must hold the same account objects as
    // `data.accounts`.
    const leader = crews.find(({ workers }) => worker && workers.includes(worker))?.leader;
    // Inactive targets, and those without a worker or a leader, are dropped by returning an empty
    // list to `flatMap`.
    return target.ativo && worker && leader ? [{ target, worker, leader }] : [];
  });
}

/** Each worker's executions go through the statuses in turn, so that everybody has some in each status. */
function createStatusCycle() {
  const turns = new Map<string, number>();
  return (worker: Account, dueOn: number): ExecutionStatus => {
    const period = getDuePeriod(dueOn);
    // Each worker has a separate turn for each period, so today's executions don't use up the
    // statuses of past ones.
    const key = `${period} ${worker.id}`;
    const turn = turns.get(key) ?? 0;
    turns.set(key, turn + 1);
    // The turn wraps around the list. The long ago list has 12 entries, so turn 5 is cancelled,
    // turn 11 is rejected and turn 12 starts again at the first.
    return STATUSES_BY_PERIOD[period][turn % STATUSES_BY_PERIOD[period].length] ?? 'PENDENTE';
  };
}
