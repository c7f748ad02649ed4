/** Changes that a planner may make while the worker is offline, and how to undo them. */
import type { FormQuestion } from '../../src/form/records/formRecords';
import { getAccountByEmail } from '../../standins/backend/data/backendData';
import { SUPERMARKETS } from '../../standins/backend/sample/portals';
import { COLLEAGUE, PLANNER, type PlannerAction, type SimulatedShift, WORKER } from './simulatedShift';

/**
 * The keys appear in the test titles and in `PLANNER_CHANGES`. `early` and `late` are hooks that
 * `playScenario` receives. An action with `undo` is checked twice: once with the change in force,
 * and again after it is undone, when the whole work must have arrived.
 */
export const PLANNER_ACTIONS = {
  'removes a question': {
    early: changeQuestions((questions) => questions.filter((_, place) => place !== 1)),
  },
  'adds a required question': {
    early: changeQuestions((questions) => [
      ...questions,
      ...questions.slice(0, 1).map((question) => ({ ...question, id: crypto.randomUUID() })),
    ]),
  },
  'deactivates the form': deactivateRecord(({ form }) => form),
  'deactivates the target': deactivateRecord(({ target }) => target),
  'deactivates the colleague': deactivateRecord(({ server, portal }) =>
    getAccountByEmail(server.backend.data, COLLEAGUE).vinculos.find(
      ({ empresa_id }) => empresa_id === portal.id,
    ),
  ),
  'removes the permission to see the routine': {
    // Signs in only after the renaming, so that the app continues with a session issued under the
    // changed profiles.
    async late(shift) {
      renamePermission(shift, 'ATIVIDADES_VISUALIZAR', 'HIDDEN');
      shift.phone.app.SessionStore.set(await shift.server.signIn(WORKER, SUPERMARKETS));
    },
    undo: (shift) => renamePermission(shift, 'HIDDEN', 'ATIVIDADES_VISUALIZAR'),
  },
  'answers the same question': answerQuestion('Quem recebeu você?', { valor_texto: 'Caio' }),
  'answers another question': answerQuestion('Quantos clientes havia?', { valor_numero: 7 }),
  'reassigns the execution': { late: reassignExecution(COLLEAGUE) },
  'reassigns the execution for a while': {
    early: reassignExecution(COLLEAGUE),
    // Gives the execution back to the worker after `early` took it away. The check in between
    // proves that the phone has noticed the loss; without it, the test could pass although the
    // phone never saw the change.
    async late(shift) {
      const { reading } = shift.phone.app.stores.localFirstRunnerCoordinator;
      // Reads through `runInApp`, because the simulated clock stands still otherwise and a read
      // that waits for a timer would hang.
      const shown = await shift.phone.runInApp(() => reading.retainedConflicts(shift.identity));
      if (shown.length === 0) throw new Error('The phone doesn’t show that the execution was reassigned.');
      await reassignExecution(WORKER)(shift);
    },
  },
  'cancels the execution': {
    late: (shift) => {
      const reason = { motivo_cancelamento: 'Loja fechada' };
      return shift.sendRequestAs(PLANNER, `POST ${executionPath(shift)}/cancelar`, reason);
    },
  },
  'deletes the execution': {
    // changes the data directly, as planners can only delete executions that nobody has begun
    late: ({ portal: { execucoes, execucoes_excluidas } }) => {
      // Keeps the executions among the deleted ones; the copy must come before `clear`.
      for (const [id, execution] of execucoes) execucoes_excluidas.set(id, execution);
      execucoes.clear();
    },
  },
} satisfies Record<string, PlannerAction>;

/** Returns the id of the new target. */
export async function moveExecution(shift: SimulatedShift, id: string): Promise<string> {
  // Differs from the shift's target only in its id. The id is fixed, so a second call replaces the
  // same entry instead of adding another target.
  const elsewhere = { ...shift.target, id: '00000000-0000-4000-8000-00000000000e' };
  shift.portal.alvos.set(elsewhere.id, elsewhere);
  // The target must be in `alvos` by now, as the request refers to it by id.
  await shift.sendRequestAs(PLANNER, `PATCH /execucoes/${id}`, { alvo_id: elsewhere.id });
  return elsewhere.id;
}

/**
 * Returns a function, so that the path and the account are looked up when the change runs. The
 * server must hold the execution by then, even if this is used as `early`.
 */
export function reassignExecution(email: string) {
  return (shift: SimulatedShift) =>
    shift.sendRequestAs(PLANNER, `PATCH ${executionPath(shift)}`, { usuario_id: shift.accountIdOf(email) });
}

/**
 * Replaces the code in all profiles of the portal, whoever uses them. Undoing it a second time
 * changes nothing, because `from` no longer occurs.
 */
function renamePermission({ portal: { perfis } }: SimulatedShift, from: string, to: string): void {
  for (const profile of perfis.values()) {
    profile.permissoes = profile.permissoes.map((code) => (code === from ? to : code));
  }
}

/**
 * The first key is the execution that was added first, so this suits shifts with a single
 * execution on the server.
 */
const executionPath = ({ portal }: SimulatedShift) =>
  `/execucoes/${[...portal.execucoes.keys()][0]}` as const;

/**
 * Stores an answer on the server behind the phone's back. `title` must equal the question's title
 * exactly, as the id is found through it; `content` holds the value field, such as `valor_numero:
 * 7`.
 */
export function answerQuestion(title: string, content: object): PlannerAction {
  return {
    late(shift) {
      const question = shift.form.secoes
        .flatMap(({ questions }) => questions)
        .find(({ titulo }) => titulo === title);
      const answer = { pergunta_id: question?.id, ...content };
      return shift.sendRequestAs(PLANNER, `POST ${executionPath(shift)}/respostas`, answer);
    },
  };
}

/**
 * Changes the portal's form in place, one section at a time.
 */
function changeQuestions(change: (questions: FormQuestion[]) => FormQuestion[]) {
  return ({ form }: SimulatedShift) => {
    for (const section of form.secoes) section.questions = change(section.questions);
    // discards the frozen copy, so that new executions get the changed form
    form.congelado = null;
  };
}

/**
 * `undo` sets `ativo` to true whatever it was before, so it can run repeatedly. A record that
 * isn't found is skipped silently.
 */
function deactivateRecord(what: (shift: SimulatedShift) => { ativo: boolean } | undefined) {
  const set = (ativo: boolean) => (shift: SimulatedShift) => Object.assign(what(shift) ?? {}, { ativo });
  return { early: set(false), undo: set(true) };
}
