/** What may happen in the office while the worker is out, and how it is taken back, if it ever is. */
import { accountOf } from '../../../../standins/backend/data/backendData';
import type { FormQuestion } from '../../../form/records/formRecords';
import { COLLEAGUE, PLANNER, type Shift } from './shift';

type Act = (shift: Shift) => unknown;

export const OFFICE = {
  'drops a question': [withQuestions((questions) => questions.filter((_, place) => place !== 1))],
  'asks for more': [
    withQuestions(([first, ...others]) => [
      { ...(first as FormQuestion), id: crypto.randomUUID(), titulo: 'Até quando?' },
      first as FormQuestion,
      ...others,
    ]),
  ],
  'withdraws the form': switches(({ form }) => form),
  'closes the place': switches(({ target }) => target),
  'lets the colleague go': switches(({ server, portal }) =>
    accountOf(server.backend.data, COLLEAGUE).vinculos.find(({ empresa_id }) => empresa_id === portal.id),
  ),
  'gives it away': [
    (shift) => shift.ask(PLANNER, `PATCH ${pathIn(shift)}`, { usuario_id: shift.idOf(COLLEAGUE) }),
  ],
  'cancels it': [
    (shift) => shift.ask(PLANNER, `POST ${pathIn(shift)}/cancelar`, { motivo_cancelamento: 'Loja fechada' }),
  ],
  // whoever plans can delete only what nobody has begun, support also the rest
  'deletes it': [
    ({ portal: { execucoes, execucoes_excluidas } }) => {
      for (const [id, execution] of execucoes) execucoes_excluidas.set(id, execution);
      execucoes.clear();
    },
  ],
} satisfies Record<string, [act: Act, undo?: Act]>;

const pathIn = ({ portal }: Shift) => `/execucoes/${[...portal.execucoes.keys()][0]}` as const;

function withQuestions(change: (questions: FormQuestion[]) => FormQuestion[]): Act {
  return ({ form }) => {
    for (const section of form.secoes) section.questions = change(section.questions);
    // new executions get the form as it is now
    form.congelado = null;
  };
}

function switches(what: (shift: Shift) => { ativo: boolean } | undefined): [act: Act, undo: Act] {
  const set = (ativo: boolean) => (shift: Shift) => Object.assign(what(shift) ?? {}, { ativo });
  return [set(false), set(true)];
}
