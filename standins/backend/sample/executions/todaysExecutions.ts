/*
 * Plans the executions that one worker has to do today and registers them in the portal. It first
 * reads which targets, active forms and open executions exist, works out from them how many to
 * add, and then creates them one by one with a creation event. Executions that are already in the
 * portal lower the number, so the other sample executions should be added before this runs.
 */
import { isOpenExecutionStatus } from '../../../../src/form/access/executionAccess';
import type { BackendData } from '../../data/backendData';
import type { Account } from '../../data/people';
import { buildExecution, targetResponsibleOf } from '../../executions/creation/buildExecution';
import { getFrozenForm } from '../../executions/creation/frozenForms';
import type { SampleFiles } from '../files';
import type { SampleForm } from '../forms/forms';
import type { Staff } from '../people/people';
import { SampleRandom } from '../random';
import { type SampleTime, toIsoTime, toLocalDate, toLocalTime } from '../time';
import { ExecutionSimulator } from './executionSimulator';

/** Due times from 8:00 to 17:30, every half hour. Larger sample data uses each time more than once. */
const TIMES_PER_DAY = 20;

/** Adds today's executions of one worker: one of each form, and more until the worker has `minOpenExecutions`. */
export function addTodaysExecutions(
  data: BackendData,
  { portal, planner }: Staff,
  worker: Account,
  forms: SampleForm[],
  files: SampleFiles,
  minOpenExecutions: number,
  time: SampleTime,
): void {
  const random = new SampleRandom(`workday of ${worker.email}`);
  const active = [...portal.alvos.values()].filter(({ ativo }) => ativo);
  const own = active.filter(({ responsaveis }) => responsaveis[0]?.usuario_id === worker.id);
  // users who aren't responsible for any target get all their executions at one
  const targets = own.length > 0 ? own : active.slice(0, 1);
  const usable = forms.filter(({ form }) => form.ativo);
  // Counted once before the loop, so the executions added below don't affect the number.
  const open = [...portal.execucoes.values()].filter(
    ({ record }) => record.usuario_id === worker.id && isOpenExecutionStatus(record.status),
  );
  // With 5 active forms, a minimum of 12 and 3 open executions, 9 are added. With 10 open ones the
  // difference is only 2, so the 5 forms decide.
  const count = Math.max(usable.length, minOpenExecutions - open.length);
  // Yesterday at 17:00, which is before the earliest due time.
  const createdAt = time.at(-1, 17);

  for (let visit = 0; visit < count; visit++) {
    // Goes through the forms in turn, so the first round covers each form once.
    const { form } = usable[visit % usable.length] ?? random.pick(usable);
    // Visit 19 is due 570 minutes after 8:00, at 17:30, and visit 20 is back at 8:00.
    const due = time.at(0, 8, 30 * (visit % TIMES_PER_DAY));
    const execution = buildExecution(data, portal, {
      id: random.id(),
      form,
      frozen: getFrozenForm(form, form.updated_at, () => random.id()),
      target: random.pick(targets),
      designated: worker,
      data_programada_data: toLocalDate(due),
      data_programada_hora: toLocalTime(due),
      created_at: toIsoTime(createdAt),
    });
    portal.execucoes.set(execution.record.id, execution);
    const simulator = new ExecutionSimulator(execution, portal, random, files);
    // The creation is the only event, as nothing here starts or answers the execution.
    simulator.addEvent('EXECUCAO_CRIADA', createdAt, planner, {
      responsavel_alvo: targetResponsibleOf(execution.record),
    });
  }
}
