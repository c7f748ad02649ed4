/*
 * Runs the saving of several picked files against a vault whose screen lock is refused each time,
 * and counts how often the vault is called. The files then stay in the draft with an error, can be
 * retried together, and can be dropped without a notice.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { stubBrowser } from '../../../client/testBrowser';
import type { DraftFile } from '../../../form/filling/answerDraft';
import { question, section } from '../../../form/testForm';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { CodedError } from '../../../text/data/codedErrors';
import type { RunnerWorld } from '../opened/runnerWorld';
import { testRunner } from '../testRunner';

beforeEach(() => void stubBrowser());

test('whoever refuses the screen lock for one of several files is asked again with the next try, not with the next file', async () => {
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
    { identity: {} as OfflineIdentity, localFirst: { media } as unknown as RunnerWorld['localFirst'] },
  );
  const files = ['1.pdf', '2.pdf', '3.pdf'].map(
    (name): DraftFile => ({ id: name, kind: 'ARQUIVO', file: new File(['%PDF'], name) }),
  );
  // The files must be in the draft first: their status is changed there, and a failure is reported
  // only for a file that is still in it.
  runner.store.tell({ type: 'filesPicked', questionId: plan.id, files });

  await runner.media.keepFiles(plan, files);
  // One call of `keepFiles` passes the same batch object to all three files, and the first refusal
  // counts for the others. `keepRemaining` makes a new batch, so the count rises to 2 and not to
  // 4.
  expect(saveMediaAttachment).toHaveBeenCalledTimes(1);
  const kept = () => runner.store.read().drafts[plan.id]?.files.map(({ status }) => status);
  expect(kept()).toEqual(['error', 'error', 'error']);
  await runner.media.keepRemaining();
  expect(saveMediaAttachment).toHaveBeenCalledTimes(2);

  // nor does anybody need the vault to give up what it has never held
  const toldBefore = told.length;
  for (const file of files) await runner.media.dropFile(plan, file);
  expect([kept(), told.length]).toEqual([[], toldBefore]);
});
