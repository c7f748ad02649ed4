/** Sample executions of the last three months and the next two weeks, in every status. */
import type { ExecutionStatus } from '../../../../src/form/records/executionRecords';
import { parseFormSnapshot } from '../../../../src/form/records/formRecords';
import { MINUTE } from '../../clock';
import type { BackendData } from '../../data/backendData';
import type { Form, FrozenForm } from '../../data/forms';
import type { Account } from '../../data/people';
import type { Target } from '../../data/targets';
import { frozenFormOf } from '../../executions/creation/frozenForms';
import { newExecution, responsibleOf } from '../../executions/creation/newExecution';
import type { SampleFiles } from '../files';
import type { SampleForm } from '../forms/forms';
import type { Staff } from '../people/people';
import { SampleRandom } from '../random';
import { instant, localDay, localTime, type SampleTime } from '../time';
import { type Filling, sampleFilling } from './fillings';
import { addReview } from './reviews';
import { Story } from './story';

const DAYS_BACK = 90;
const FILLINGS_OF_EACH_FORM = 12;

type Period = 'long ago' | 'this week' | 'today' | 'ahead';

/** Status of the sample executions by due date. The executions of each worker get them in this order. */
const OUTCOMES: Record<Period, ExecutionStatus[]> = {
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

function periodOf(dueOn: number): Period {
  if (dueOn < 0) return dueOn < -7 ? 'long ago' : 'this week';
  return dueOn === 0 ? 'today' : 'ahead';
}

/** Statuses that only exist for forms with a review. */
const REVIEWED: ExecutionStatus[] = ['AGUARDANDO_REVISAO', 'CORRECAO_SOLICITADA', 'REPROVADA'];

interface UsableForm {
  form: Form;
  frozen: FrozenForm;
  fillings: Filling[];
}

interface Visit {
  target: Target;
  worker: Account;
  /** Reviews what the worker finishes. */
  leader: Account;
}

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
  const visits = possibleVisits(data, staff);
  const drawStatus = statusesInTurn();

  for (let index = 0; index < amount; index++) {
    const { target, worker, leader } = random.pick(visits);
    // squared, so that most executions are recent
    const created = -DAYS_BACK * (1 - index / amount) ** 2;
    const createdOn = Math.floor(created);
    const createdAt = time.at(createdOn, 8, Math.floor((created - createdOn) * 9 * 60));
    const dueOn = createdOn + random.between(1, 12);
    const due = time.at(dueOn, random.between(8, 16), random.pick([0, 30]));
    const status = drawStatus(worker, dueOn);
    const { form, frozen, fillings } = random.pick(REVIEWED.includes(status) ? reviewed : usable);
    const execution = newExecution(data, portal, {
      id: random.id(),
      form,
      frozen,
      target,
      designated: worker,
      data_programada_data: localDay(due),
      data_programada_hora: random.chance(0.6) ? localTime(due) : null,
      created_at: instant(createdAt),
    });
    portal.execucoes.set(execution.record.id, execution);

    const story = new Story(execution, portal, random, files);
    const start = Math.min(due, time.now - 45 * MINUTE);
    story.tell('EXECUCAO_CRIADA', createdAt, planner, { responsavel_alvo: responsibleOf(execution.record) });
    if (status === 'CANCELADA') story.cancel(createdAt + 40 * MINUTE, planner);
    if (status === 'PENDENTE' || status === 'CANCELADA') continue;
    story.start(start, worker);
    if (status === 'EM_ANDAMENTO') {
      story.answerHalf(random.pick(fillings), start);
      continue;
    }
    story.finish(random.pick(fillings), start + random.between(20, 80) * MINUTE, worker);
    if (form.exige_revisao_superior) addReview(story, status, worker, leader);
  }
}

function prepare({ form, drafts }: SampleForm, random: SampleRandom): UsableForm {
  const frozen = frozenFormOf(form, form.updated_at, () => random.id());
  const fillings = Array.from({ length: FILLINGS_OF_EACH_FORM }, () =>
    sampleFilling(parseFormSnapshot(frozen.snapshot), drafts, random),
  );
  return { form, frozen, fillings };
}

/** Each active target with its worker and the worker's leader. */
function possibleVisits(data: BackendData, { portal, crews }: Staff): Visit[] {
  return [...portal.alvos.values()].flatMap((target) => {
    const worker = data.accounts.get(target.responsaveis[0]?.usuario_id ?? '');
    const leader = crews.find(({ workers }) => worker && workers.includes(worker))?.leader;
    return target.ativo && worker && leader ? [{ target, worker, leader }] : [];
  });
}

/** Each worker's executions go through the statuses in turn, so that everybody has some in each status. */
function statusesInTurn() {
  const turns = new Map<string, number>();
  return (worker: Account, dueOn: number): ExecutionStatus => {
    const period = periodOf(dueOn);
    const key = `${period} ${worker.id}`;
    const turn = turns.get(key) ?? 0;
    turns.set(key, turn + 1);
    return OUTCOMES[period][turn % OUTCOMES[period].length] ?? 'PENDENTE';
  };
}
