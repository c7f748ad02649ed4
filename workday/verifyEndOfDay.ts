/**
 * End of a simulated day: with no more failures, everything must be sent, and the server must hold what was entered.
 */
import { isExecutionEndedErrorCode } from '../src/offline/localFirst/records/errorCodes';
import { UnexpectedFailure } from './expectedFailures';
import { type NotebookPage, serialiseContent } from './people/notebook';
import { toExecutionState, type Worker } from './people/worker';
import type { SharedPhone } from './phone/sharedPhone';

/**
 * Takes the workers one after another, as they share the phone. For each, the order counts: the
 * phone's own copy is checked before anything is sent, and the server's content only after the
 * queue is empty.
 */
export async function verifyEndOfDay(phone: SharedPhone, workers: Worker[]): Promise<void> {
  // Starts from a killed app, so the checks rely on what the phone has stored and not on what was
  // in memory.
  phone.killApp();
  phone.connection.isConnected = true;
  for (const worker of workers) {
    await phone.signIn(worker.email, worker.planner.portal.nome);
    await phone.app.guard.validate(true);
    for (const { executionId } of worker.notebook.values())
      await worker.openAndVerify(phone.app, executionId);
    await sendFinishedExecutions(phone, worker);
    // Pages that the worker has discarded are left out, as their content need not reach the
    // server.
    for (const page of worker.notebook.values())
      if (!page.isDiscarded) await expectContentOnServer(phone, worker, page);
    await expectCorrectionsEditable(phone, worker);
    await expectPlausibleConflicts(phone, worker);
  }
}

/** Expects no conflict on executions that can still be filled, and an explanation for those that have ended. */
async function expectPlausibleConflicts({ app }: SharedPhone, { identity, planner }: Worker): Promise<void> {
  for (const { id, conflictCode } of await app.runner.reading.retainedConflicts(identity)) {
    const { status, usuario_id } = planner.execution(id).record;
    const isOpen = status === 'PENDENTE' || status === 'EM_ANDAMENTO';
    // A conflict on an open execution is plausible if it now belongs to somebody else or if the
    // planner has a record of taken content for it. Otherwise the phone locks out a worker who
    // could still go on.
    if (isOpen && usuario_id === identity.usuarioId && !planner.takenContent.has(id)) {
      throw new UnexpectedFailure(`${id} is ${status} and locked on the phone: ${conflictCode}`);
    }
    if (!isOpen && !isExecutionEndedErrorCode(conflictCode)) {
      throw new UnexpectedFailure(`${id} is ${status}, and the phone says ${conflictCode}.`);
    }
  }
}

/** Sends the whole queue. One sync is enough, unless the worker has to resolve conflicts first. */
async function sendFinishedExecutions(phone: SharedPhone, worker: Worker): Promise<void> {
  const { runner, packages } = phone.app;
  const { identity, notebook } = worker;
  // Allows one decision per page and a last sync: with three pages, up to four rounds. The limit
  // turns a queue that stops again and again into a failure instead of an endless loop.
  for (let decisions = 0; decisions <= notebook.size; decisions += 1) {
    await packages.sync(identity, { retryPreparations: true });
    // Clears the waiting times that earlier failures have left, so that this sync needn't wait for
    // them.
    await runner.queue.resetBackoff(identity);
    const { suspended, suspendedReason } = await runner.queue.sync(identity);
    if (!suspended) {
      const left = await runner.reading.pendingFinished(identity);
      if (left.length > 0) throw new UnexpectedFailure(`${left[0]?.id} stays in the queue.`);
      return;
    }
    // If the worker can resolve the conflict, the next round syncs again. A stop that the worker
    // can't resolve has no excuse here, as the failures are over.
    if (!(await worker.unblockQueue(phone, suspendedReason ?? ''))) {
      throw new UnexpectedFailure(`On a quiet evening, the queue stops with ${suspendedReason}.`);
    }
  }
  throw new UnexpectedFailure('The queue never gets empty.');
}

/** Executions sent back for correction must be in the routine again, without a conflict. */
async function expectCorrectionsEditable({ app }: SharedPhone, { identity, planner }: Worker): Promise<void> {
  await app.packages.sync(identity);
  const { items } = await app.packages.readRoutine(identity);
  for (const { id, conflict } of items.filter((item) => planner.reopened.has(item.id))) {
    if (conflict) throw new UnexpectedFailure(`${id} can't be corrected: ${conflict}`);
  }
}

async function expectContentOnServer(
  { app }: SharedPhone,
  worker: Worker,
  page: NotebookPage,
): Promise<void> {
  const { planner, identity } = worker;
  const { executionId, form, content, confirmed } = page;
  const { record } = planner.execution(executionId);
  const server = await planner.readServerContent(executionId);
  // Both sides go through the same serialiser, so they can be compared as text.
  const held = serialiseContent(form, server);
  const expect = (isSo: boolean, what: string) => {
    if (!isSo)
      throw new UnexpectedFailure(
        `${executionId} ${what}. The server holds\n${held}\nand the worker left\n${content}`,
      );
  };
  const view = await app.runner.reading.read(identity, executionId);
  const taken = planner.takenContent.get(executionId);
  const isDiscarded = view?.records.dbFirstReceipt?.disposition.startsWith('DISCARDED') === true;
  // The phone has lost the execution if its receipt says it was discarded, if it has no view of
  // it, or if it is in conflict. The server must then still hold what was there when it was taken,
  // and the checks below don't apply.
  if (taken !== undefined && (isDiscarded || !view || view.records.head.state === 'CONFLITO')) {
    // the phone keeps the entered answers, which `openAndVerify` has checked
    expect(held === serialiseContent(form, taken), 'changed after the phone had lost it');
    return;
  }
  // An execution may be missing on the phone only if the worker entered nothing or if it was sent
  // back for correction.
  expect(view !== null || page.isBlank || planner.reopened.has(executionId), 'is gone from the phone');
  // Answers given in a browser are passed along, as they can explain a difference from the page.
  expect(page.matchesServer(server, planner.browserAnswers.get(executionId)), 'is not as it was left');
  const isDone = ['FINALIZADA', 'AGUARDANDO_REVISAO', 'CORRECAO_SOLICITADA'].includes(record.status);
  // Works in both directions: a confirmed finish must have arrived, and an execution that the
  // worker hasn't finished must not be done.
  expect(isDone === confirmed.isFinished, `is ${record.status}`);
  if (view && record.status === 'FINALIZADA') {
    // without its files, as the phone deletes those that the server has
    const shown = { ...toExecutionState(view), media: server.media };
    expect(serialiseContent(form, shown) === held, `is shown as\n${serialiseContent(form, shown)}\n`);
  }
  // An unfinished execution passes without a look at the name.
  expect(!isDone || record.executor_real_usuario_id === identity.usuarioId, 'stands under another name');
}
