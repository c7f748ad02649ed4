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

/** A visit every half hour from eight to six; a day for measuring begins anew as often as it has to. */
const VISITS_BEFORE_EVENING = 20;

/** Every form once today for one worker, and so many more that the worker's open work reaches the amount. */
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
  const own = active.filter(({ responsaveis }) => responsaveis[0]?.usuario_id === worker.id);
  // whoever looks after none fills everything for one of them, at a desk
  const targets = own.length > 0 ? own : active.slice(0, 1);
  const usable = forms.filter(({ form }) => form.ativo);
  const open = [...portal.execucoes.values()].filter(
    ({ record }) => record.usuario_id === worker.id && isOpenExecutionStatus(record.status),
  );
  const visits = Math.max(usable.length, openWork - open.length);
  const createdAt = time.at(-1, 17);

  for (let visit = 0; visit < visits; visit++) {
    const { form } = usable[visit % usable.length] ?? random.pick(usable);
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
    portal.execucoes.set(execution.record.id, execution);
    const story = new Story(execution, portal, random, files);
    story.tell('EXECUCAO_CRIADA', createdAt, planner, { responsavel_alvo: responsibleOf(execution.record) });
  }
}
