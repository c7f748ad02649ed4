/*
 * Runs file saving in a test runner whose execution is filled in on the phone, with stub functions
 * in place of the vault. Files first go into the draft through the store, then `saveFiles` hands
 * them to the stubs, and the tests read the outcome from draft statuses, notices and call counts.
 * The second test also starts answer recovery with a fake clock and a fake `document`, because
 * whether a file needs a copy depends on its status and on `document.hidden`.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { stubBrowser } from '../../../client/testBrowser';
import type { DraftFile } from '../../../form/filling/answerDraft';
import { question, section } from '../../../form/testForm';
import type { RecoveryStore } from '../../../offline/recoveryStore';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { CodedError, throwCoded } from '../../../text/data/codedErrors';
import type { RunnerDeps } from '../opened/runnerDeps';
import { startAnswerRecovery } from '../saving/answerRecovery';
import { testRunner } from '../testRunner';

beforeEach(() => void stubBrowser());

test('asks for the screen lock only once for several files if the worker refuses it', async () => {
  // Refuses every call, so the call count shows how often the worker would be asked to unlock.
  const saveMediaAttachment = vi.fn(async () => {
    throw new CodedError('DEVICE_AUTHENTICATION_CANCELLED_OR_FAILED');
  });
  const media = {
    saveMediaAttachment,
    readMediaAttachments: async () => [],
    readPendingMedia: async () => ({ items: [] }),
  };
  const plan = question('Plano', { tipo_pergunta_codigo: 'ARQUIVO' });
  const { runner, told } = testRunner(
    [section('s', [plan])],
    { _localfirst: true, _localfirst_state: 'EM_PREENCHIMENTO_LOCAL' },
    { identity: {} as OfflineIdentity, localFirst: { media } as unknown as RunnerDeps['localFirst'] },
  );
  const files = ['1.pdf', '2.pdf', '3.pdf'].map(
    (name): DraftFile => ({ id: name, kind: 'ARQUIVO', file: new File(['%PDF'], name) }),
  );
  // `saveFiles` reports progress by question and file id, so the draft must hold the files for
  // their statuses to show up.
  runner.store.dispatch({ type: 'filesPicked', questionId: plan.id, files });

  await runner.media.saveFiles(plan, files);
  // The three files share the batch of one `saveFiles` call, so one refusal is enough to end all
  // three in 'error'.
  expect(saveMediaAttachment).toHaveBeenCalledTimes(1);
  const kept = () => runner.store.getState().drafts[plan.id]?.files.map(({ status }) => status);
  expect(kept()).toEqual(['error', 'error', 'error']);
  // A retry starts with a new batch, so the vault is asked once more: 1 + 1 = 2 calls for six
  // attempts.
  await runner.media.retryUnsavedFiles();
  expect(saveMediaAttachment).toHaveBeenCalledTimes(2);

  // discarding files that were never stored needs no vault
  const toldBefore = told.length;
  for (const file of files) await runner.media.discardFile(plan, file);
  expect([kept(), told.length]).toEqual([[], toldBefore]);
});

test('makes recovery copies of unsaved files when the app is hidden, or at once if the vault is locked', async () => {
  // `listUnstoredFiles` reads `document.hidden`, so the test needs a document it can hide and send
  // events to.
  const document = Object.assign(new EventTarget(), { hidden: false });
  vi.stubGlobal('document', document);
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Holds the places that have a file copy at the moment; a write without entries takes its place
  // out again.
  const copies = new Set<string>();
  let copying = 0;
  const recoveryStore: RecoveryStore = {
    read: async () => [],
    async write(place, entries) {
      const isFile = place.includes('/');
      // Fails if a second file copy starts while another is being written; the 100 ms pause below
      // leaves time for such an overlap.
      if (isFile && entries) expect(++copying).toBe(1);
      await new Promise((resolve) => setTimeout(resolve, 100));
      if (isFile && entries) copying -= 1;
      copies[isFile && entries ? 'add' : 'delete'](place);
      return true;
    },
    forget: async () => {},
  };
  const refuse = async () => throwCoded('OFFLINE_SCOPE_LOCKED');
  const media = {
    // Never settles, so the files stay 'uploading' and count as being stored while the app is
    // visible.
    saveMediaAttachment: (): Promise<never> => new Promise(() => {}),
    recoverPendingMedia: refuse,
    readMediaAttachments: async () => [],
    readPendingMedia: async () => ({ items: [] }),
  };
  const plan = question('Plano', { tipo_pergunta_codigo: 'ARQUIVO' });
  const open = async () => {
    const { runner, left, told } = testRunner(
      [section('s', [plan])],
      { _localfirst: true, _localfirst_state: 'EM_PREENCHIMENTO_LOCAL' },
      { identity: {}, localFirst: { media }, recoveryStore } as never,
    );
    onTestFinished(startAnswerRecovery(runner));
    const files = ['1.pdf', '2.pdf', '3.pdf'].map(
      (name): DraftFile => ({ id: name, kind: 'ARQUIVO', file: new File(['%PDF'], name) }),
    );
    runner.store.dispatch({ type: 'filesPicked', questionId: plan.id, files });
    // Not awaited, since the saves of the first runner never finish.
    void runner.media.saveFiles(plan, files);
    await vi.advanceTimersByTimeAsync(5000);
    return { runner, left, told, files };
  };
  await open();
  expect(copies.size).toBe(0);
  document.hidden = true;
  document.dispatchEvent(new Event('visibilitychange'));
  await vi.advanceTimersByTimeAsync(5000);
  expect(copies.size).toBe(3);

  copies.clear();
  document.hidden = false;
  // The refusal turns the files to 'error', which calls for copies even while the app is visible.
  Object.assign(media, { saveMediaAttachment: refuse });
  const { runner, left, told, files } = await open();
  expect(copies.size).toBe(3);
  for (const file of files.slice(1)) await runner.media.discardFile(plan, file);
  const back = runner.pages.returnToPreviousScreen();
  // Leaving may wait on the delayed writes, so the fake clock has to move before `back` is
  // awaited.
  await vi.advanceTimersByTimeAsync(5000);
  await back;
  // on leaving the form, the vault refuses the file again, but a copy is stored, so no error is shown
  expect([left, copies.size, told]).toEqual([['/minha-rotina'], 1, []]);
});
