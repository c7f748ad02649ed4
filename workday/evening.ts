/**
 * End of a simulated day: with no more failures, everything must be sent, and the server must hold what was entered.
 */
import { isExecutionEndedCode } from '../src/offline/localFirst/records/errorCodes';
import { Fault } from './mishaps';
import { inOneWord, type Page } from './people/notebook';
import type { Worker } from './people/worker';
import type { PhoneInUse } from './phone/phoneInUse';

/**
 * The workers take turns on the one phone, and each is finished with before the next signs in. The
 * comparisons come after sending, as they hold the server's final state against the notebook.
 */
export async function closeTheDay(phone: PhoneInUse, workers: Worker[]): Promise<void> {
  phone.kill();
  phone.line.isConnected = true;
  for (const worker of workers) {
    await phone.signIn(worker.email, worker.office.portal.nome);
    await phone.app.guard.validate(true);
    // Looks at the executions before sending, since a sync can change or remove the phone's
    // copies.
    for (const { executionId } of worker.notebook.values()) await worker.lookAt(phone.app, executionId);
    await sendEverything(phone, worker);
    // Pages that were given up have no agreed content to compare.
    for (const page of worker.notebook.values()) if (!page.isGivenUp) await compare(phone, worker, page);
    await expectCorrections(phone, worker);
    await expectTruth(phone, worker);
  }
}

/** Expects no conflict on executions that can still be filled, and an explanation for those that have ended. */
async function expectTruth({ app }: PhoneInUse, { identity, office }: Worker): Promise<void> {
  // Only conflicts the phone still retains are examined. One on an execution in EM_ANDAMENTO is a
  // fault if it is still assigned to this worker and isn't in `office.taken`; after reassignment
  // it is accepted.
  for (const { id, conflictCode } of await app.runner.reading.retainedConflicts(identity)) {
    const { status, usuario_id } = office.execution(id).record;
    const isOpen = status === 'PENDENTE' || status === 'EM_ANDAMENTO';
    if (isOpen && usuario_id === identity.usuarioId && !office.taken.has(id)) {
      throw new Fault(`${id} is ${status} and locked on the phone: ${conflictCode}`);
    }
    if (!isOpen && !isExecutionEndedCode(conflictCode)) {
      throw new Fault(`${id} is ${status}, and the phone says ${conflictCode}.`);
    }
  }
}

/** Sends the whole queue. One sync is enough, unless the worker has to resolve conflicts first. */
async function sendEverything(phone: PhoneInUse, worker: Worker): Promise<void> {
  const { runner, packages } = phone.app;
  const { identity, notebook } = worker;
  // Allows one decision per page and a last sync: with two pages, `decisions` runs from 0 to 2,
  // which makes three syncs.
  for (let decisions = 0; decisions <= notebook.size; decisions += 1) {
    await packages.sync(identity, { retryPreparations: true });
    // Entries that failed during the day would otherwise wait for their next retry.
    await runner.queue.resetBackoff(identity);
    const { suspended, suspendedReason } = await runner.queue.sync(identity);
    if (!suspended) {
      // A sync that ran to its end must leave no finished execution behind.
      const left = await runner.reading.pendingFinished(identity);
      if (left.length > 0) throw new Fault(`${left[0]?.id} stays in the queue.`);
      return;
    }
    if (!(await worker.clearTheWay(phone, suspendedReason ?? ''))) {
      throw new Fault(`On a quiet evening, the queue stops with ${suspendedReason}.`);
    }
  }
  throw new Fault('The queue never gets empty.');
}

/** Executions sent back for correction must be in the routine again, without a conflict. */
async function expectCorrections({ app }: PhoneInUse, { identity, office }: Worker): Promise<void> {
  await app.packages.sync(identity);
  const { items } = await app.packages.readRoutine(identity);
  for (const { id, conflict } of items.filter((item) => office.reopened.has(item.id))) {
    if (conflict) throw new Fault(`${id} can't be corrected: ${conflict}`);
  }
}

/**
 * Holds three things against each other: the server's record and content, the phone's copy, and
 * the page as the worker left it.
 */
async function compare({ app }: PhoneInUse, worker: Worker, page: Page): Promise<void> {
  const { office, identity } = worker;
  const { executionId, form, content, certain } = page;
  const { record } = office.execution(executionId);
  const server = await office.held(executionId);
  const held = inOneWord(form, server);
  const expect = (isSo: boolean, what: string) => {
    if (!isSo)
      throw new Fault(`${executionId} ${what}. The server holds\n${held}\nand the worker left\n${content}`);
  };
  const view = await app.runner.reading.read(identity, executionId);
  const taken = office.taken.get(executionId);
  const isDiscarded = view?.records.dbFirstReceipt?.disposition.startsWith('DISCARDED') === true;
  // Applies if the execution was taken and the phone has discarded its answers, has no copy, or is
  // in conflict. The server must then still hold the content noted in `taken`, and the other
  // checks don't apply.
  if (taken !== undefined && (isDiscarded || !view || view.records.head.state === 'CONFLITO')) {
    // the phone keeps the entered answers, which `openAndVerify` has checked
    expect(held === inOneWord(form, taken), 'changed after the phone had lost it');
    return;
  }
  // A missing copy is accepted only for a blank page or a reopened execution.
  expect(view !== null || page.isBlank || office.reopened.has(executionId), 'is gone from the phone');
  expect(page.isHeldIn(server, office.atDesk.get(executionId)), 'is not as it was left');
  // CORRECAO_SOLICITADA counts as done, too, as the worker had finished before the correction was
  // requested.
  const isDone = ['FINALIZADA', 'AGUARDANDO_REVISAO', 'CORRECAO_SOLICITADA'].includes(record.status);
  expect(isDone === certain.isFinished, `is ${record.status}`);
  expect(!isDone || record.executor_real_usuario_id === identity.usuarioId, 'stands under another name');
}
