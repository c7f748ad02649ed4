/** Changes that a planner may make while the worker is offline, and how to undo them. */
import type { FormQuestion } from '../../src/form/records/formRecords';
import { getAccountByEmail } from '../../standins/backend/data/backendData';
import { SUPERMARKETS } from '../../standins/backend/sample/portals';
import { COLLEAGUE, type OfficeWork, PLANNER, type Shift, WORKER } from './shift';

/**
 * `satisfies` checks the entries but keeps their literal keys. `place !== 1` drops the second
 * question of each section. The added question is a copy of the first one under a new id; an empty
 * section gets none.
 */
export const OFFICE = {
  'drops a question': { early: withQuestions((questions) => questions.filter((_, place) => place !== 1)) },
  'asks for more': {
    early: withQuestions((questions) => [
      ...questions,
      ...questions.slice(0, 1).map((question) => ({ ...question, id: crypto.randomUUID() })),
    ]),
  },
  'withdraws the form': switches(({ form }) => form),
  'closes the place': switches(({ target }) => target),
  'lets the colleague go': switches(({ server, portal }) =>
    getAccountByEmail(server.backend.data, COLLEAGUE).vinculos.find(
      ({ empresa_id }) => empresa_id === portal.id,
    ),
  ),
  'hides the list of work': {
    // The right is renamed before the sign-in, so that the stored session is one issued under the
    // changed profiles.
    async late(shift) {
      renameRight(shift, 'ATIVIDADES_VISUALIZAR', 'HIDDEN');
      shift.phone.app.SessionStore.set(await shift.server.signIn(WORKER, SUPERMARKETS));
    },
    undo: (shift) => renameRight(shift, 'HIDDEN', 'ATIVIDADES_VISUALIZAR'),
  },
  'gives it away': {
    late: (shift) => shift.ask(PLANNER, `PATCH ${pathIn(shift)}`, { usuario_id: shift.idOf(COLLEAGUE) }),
  },
  'cancels it': {
    late: (shift) => {
      const reason = { motivo_cancelamento: 'Loja fechada' };
      return shift.ask(PLANNER, `POST ${pathIn(shift)}/cancelar`, reason);
    },
  },
  'deletes it': {
    // changes the data directly, as planners can only delete executions that nobody has begun
    late: ({ portal: { execucoes, execucoes_excluidas } }) => {
      // The executions must be copied before `clear` empties the map.
      for (const [id, execution] of execucoes) execucoes_excluidas.set(id, execution);
      execucoes.clear();
    },
  },
} satisfies Record<string, OfficeWork>;

/**
 * Affects each profile of the portal that has the code. The undo swaps the two names, so `to` must
 * be a code that no profile had before.
 */
function renameRight({ portal: { perfis } }: Shift, from: string, to: string): void {
  for (const profile of perfis.values()) {
    profile.permissoes = profile.permissoes.map((code) => (code === from ? to : code));
  }
}

/**
 * Takes the execution that was added to the map first. The portal must already hold one, or the
 * path ends in `undefined`.
 */
const pathIn = ({ portal }: Shift) => `/execucoes/${[...portal.execucoes.keys()][0]}` as const;

/**
 * `change` is applied to each section separately, and places count from the start of the section.
 */
function withQuestions(change: (questions: FormQuestion[]) => FormQuestion[]) {
  return ({ form }: Shift) => {
    for (const section of form.secoes) section.questions = change(section.questions);
    // discards the frozen copy, so that new executions get the changed form
    form.congelado = null;
  };
}

/**
 * `what` is evaluated only when the change runs, on the shift passed then. If it finds no record,
 * the assignment goes to a throwaway object and nothing changes.
 */
function switches(what: (shift: Shift) => { ativo: boolean } | undefined) {
  const set = (ativo: boolean) => (shift: Shift) => Object.assign(what(shift) ?? {}, { ativo });
  return { early: set(false), undo: set(true) };
}
