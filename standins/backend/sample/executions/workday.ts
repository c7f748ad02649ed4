/*
 * Builds a worker's visits for today and stores them in the portal, each with the event of its
 * creation. The number depends on the active forms and on the open executions the portal already
 * holds, so whatever else adds executions for the worker should run first. Forms rotate, targets
 * are drawn at random, and due times follow a fixed half-hour grid.
 */
import { isOpenExecutionStatus } from '../../../../src/form/access/executionAccess';
import type { BackendData } from '../../data/backendData';
import type { Account } from '../../data/people';
import { frozenFormOf } from '../../executions/creation/frozenForms';
import { newExecution, responsibleOf } from '../../executions/creation/newExecution';
import type { SampleFiles } from '../files';
import type { SampleForm } from '../forms/forms';
import type { Staff } from '../people/people';
import { SampleRandom } from '../random';
import { instant, localDay, localTime, type SampleTime } from '../time';
import { Story } from './story';

/** Due times from 8:00 to 17:30, every half hour. Larger sample data uses each time more than once. */
const VISITS_BEFORE_EVENING = 20;

/** Adds today's executions of one worker: one of each form, and more until the worker has `minOpenExecutions`. */
export function addWorkday(
  data: BackendData,
  { portal, planner }: Staff,
  worker: Account,
  forms: SampleForm[],
  files: SampleFiles,
  openWork: number,
  time: SampleTime,
): void {
  const random = new SampleRandom(`workday of ${worker.email}`);
  const active = [...portal.alvos.values()].filter(({ ativo }) => ativo);
  // Only the first responsible of a target counts, so a worker listed second doesn't get it here.
  const own = active.filter(({ responsaveis }) => responsaveis[0]?.usuario_id === worker.id);
  // users who aren't responsible for any target get all their executions at one
  const targets = own.length > 0 ? own : active.slice(0, 1);
  const usable = forms.filter(({ form }) => form.ativo);
  // Includes open executions of any day, not just today's.
  const open = [...portal.execucoes.values()].filter(
    ({ record }) => record.usuario_id === worker.id && isOpenExecutionStatus(record.status),
  );
  // The number of active forms is the lower limit. For 4 forms, `openWork` of 10 and 3 open
  // executions, 7 visits are added; with 9 open ones there are still 4.
  const visits = Math.max(usable.length, openWork - open.length);
  // The evening before, so that each visit exists before it is due.
  const createdAt = time.at(-1, 17);

  for (let visit = 0; visit < visits; visit++) {
    const { form } = usable[visit % usable.length] ?? random.pick(usable);
    // The remainder keeps the offset between 0 and 570 minutes. Visit 21 gets 30 minutes and
    // shares 8:30 with visit 1.
    const due = time.at(0, 8, 30 * (visit % VISITS_BEFORE_EVENING));
    const execution = newExecution(data, portal, {
      id: random.id(),
      form,
      frozen: frozenFormOf(form, form.updated_at, () => random.id()),
      target: random.pick(targets),
      designated: worker,
      data_programada_data: localDay(due),
      data_programada_hora: localTime(due),
      created_at: instant(createdAt),
    });
    // The execution is registered before its story is told.
    portal.execucoes.set(execution.record.id, execution);
    const story = new Story(execution, portal, random, files);
    story.tell('EXECUCAO_CRIADA', createdAt, planner, { responsavel_alvo: responsibleOf(execution.record) });
  }
}
