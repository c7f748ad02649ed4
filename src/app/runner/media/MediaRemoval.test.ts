/*
 * Checks removing a photo in the places where it can be: on the phone, in the upload queue and on
 * the server. Each test reads the notices that the user was told, and then what the removal has
 * changed or left alone. A photo held by the phone can be removed offline, while one on the server
 * needs a connection.
 */
import { expect, test, vi } from 'vitest';
import type { MediaItem } from '../../../form/records/executionRecords';
import { question, section } from '../../../form/testForm';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { MediaIndexItem } from '../../../offline/localFirst/records/media';
import type { SavedMedia } from '../state/questionMedia';
import { testRunner } from '../testRunner';

test('refuses to remove a photo while the app waits for a connection to open the next page', async () => {
  const sections = [section('hall', [question('photo', { tipo_pergunta_codigo: 'FOTO' })])];
  const { runner, told } = testRunner(sections, {}, { isOffline: () => true });
  // Not awaited here, because the promise stays pending while the app waits for a connection; the
  // poll below makes sure that the wait has begun before the removal is tried.
  const moved = runner.pages.openNextPage();
  await expect.poll(() => runner.store.getState().awaitsConnection).toBe(true);

  const photo = { id: 'photo of the hall', tipo: 'FOTO' } as SavedMedia;
  await runner.actions.runMediaRemoval(() => runner.removal.removeFile('photo', photo));
  expect(told).toEqual([expect.stringContaining('só pode ser removida com conexão ativa')]);
  // The refused removal must not end the wait for the next page.
  expect(runner.store.getState().awaitsConnection).toBe(true);
  // Ends the wait, so that `moved` can settle; without this the test would hang on the next line.
  runner.actions.stopWaitingForConnection();
  await moved;
});

const onPhone = { _localfirst: true, _localfirst_state: 'EM_PREENCHIMENTO_LOCAL' } as const;
const finished = { ...onPhone, _localfirst_state: 'SINCRONIZANDO' } as const;
/**
 * Every right but `canRespond` is granted, so the refusal for this user can only come from that
 * one.
 */
const reader = { canStart: true, canRespond: false, canFinalize: true, canCancel: true };

// Each row gives the execution, the phone's list of stored media, changes to the test setup and a
// part of the expected notice. All rows run offline, so the first one also shows that removal from
// the phone needs no connection.
test.each([
  ['offline', onPhone, [{ media_id: 'photo' }], {}, 'Foto removida.'],
  ['already uploaded', onPhone, [{ media_id: 'photo', staged: true }], {}, 'já foi enviada'],
  ['already removed', onPhone, [], {}, 'não encontrada'],
  ['after the finish', finished, [{ media_id: 'photo' }], {}, 'no estado atual'],
  ['for a read-only user', onPhone, [{ media_id: 'photo' }], { rights: reader }, 'no estado atual'],
])('removes a photo from the phone, or says why not: %s', async (_, execution, items, changes, expected) => {
  const removeMediaAttachment = vi.fn(async () => ({ items: [] }));
  const { runner, told } = testRunner([section('hall', [question('photo')])], execution, {
    identity: {},
    isOffline: () => true,
    localFirst: { media: { removeMediaAttachment } },
    ...changes,
  } as never);
  // The photo passed to the removal is the same in each row, so the answer depends on this list:
  // with the empty one the photo is not found, and with `staged` it counts as already sent.
  runner.store.dispatch({ type: 'localMediaRead', items: items as unknown as MediaIndexItem[] });
  await runner.removal.removeFile('photo', { id: 'photo', tipo: 'FOTO', _local_custody: true } as SavedMedia);
  expect(told).toEqual([expect.stringContaining(expected)]);
  // A refusal must come before the vault is touched, so only the successful row may call it.
  expect(removeMediaAttachment).toHaveBeenCalledTimes(expected === 'Foto removida.' ? 1 : 0);
});

test('removes an uploaded photo from the server and from the upload queue', async () => {
  const sections = [section('hall', [question('photo', { tipo_pergunta_codigo: 'FOTO' })])];
  const { runner, told } = testRunner(sections);
  const removed: string[] = [];
  runner.deps.evidence.removeEvidence = async ({ key }) => void removed.push(key);
  // This entry and the photo below share the `client_upload_id` "upload", while the key "queued"
  // differs from the photo's id.
  const queued = { key: 'queued', question: 'photo', type: 'FOTO', client_upload_id: 'upload' };
  runner.store.dispatch({ type: 'queueRead', items: [queued as EvidenceQueueItem] });
  // Of the two issues only the one of question "photo" may disappear with the removal, which
  // leaves `issues.slice(1)`, the one of "other".
  const issues = ['photo', 'other'].map((questionId) => ({ questionId, label: 'Remova fotos excedentes.' }));
  runner.store.dispatch({ type: 'issuesFound', issues });
  const photo = { id: 'photo of the hall', tipo: 'FOTO', client_upload_id: 'upload' } as SavedMedia;
  await runner.removal.removeFile('photo', photo);
  expect([removed, told]).toEqual([['queued'], ['Foto removida.']]);
  expect(runner.store.getState().issues).toEqual(issues.slice(1));
});

test.each([
  ['has gone', [], 'Foto removida.'],
  ['is still there', [{ id: 'photo of the hall' }], 'the line is dead'],
])(
  'if the response to a photo’s removal is lost, checks on the server whether the photo %s',
  async (_, left, told) => {
    const sections = [section('hall', [question('photo', { tipo_pergunta_codigo: 'FOTO' })])];
    const { runner, server, told: notices } = testRunner(sections);
    // The server's list is set before the error is thrown, as if the request had arrived and only
    // its response was lost. An empty list therefore counts as a successful removal, while a list
    // that still holds the photo leads to the original error text.
    runner.deps.server.removeMedia = async () => {
      server.media = left as MediaItem[];
      throw new Error('the line is dead');
    };
    const photo = { id: 'photo of the hall', tipo: 'FOTO' } as SavedMedia;
    await runner.actions.runMediaRemoval(() => runner.removal.removeFile('photo', photo));
    expect(notices).toEqual([expect.stringContaining(told)]);
  },
);
