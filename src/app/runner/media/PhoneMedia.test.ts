/*
 * Checks what the runner knows of the media kept on the phone, using stubs for the phone's media
 * functions. Reads go through `phoneMedia` and their result shows in the store, while a refused
 * photo shows as a notice to the worker.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { question, section } from '../../../form/testForm';
import { CodedError, throwCoded } from '../../../text/data/codedErrors';
import { testRunner } from '../testRunner';

const photoQuestion = question('stall', { tipo_pergunta_codigo: 'FOTO' });

function openOnPhone(media: object) {
  return testRunner(
    [section('s', [photoQuestion])],
    { _localfirst: true, _localfirst_state: 'EM_PREENCHIMENTO_LOCAL' },
    { localFirst: { media } as never, identity: {} as never },
  );
}

test('what the phone keeps is unknown until it was read, whatever is heard of the camera before', async () => {
  const media = {
    readMediaAttachments: async () => throwCoded('OFFLINE_SCOPE_LOCKED'),
    readPendingMedia: async () => ({ items: [] }),
  };
  const { store, phoneMedia } = openOnPhone(media).runner;
  // Neither reading the captures nor a refused read may mark the media as read.
  await phoneMedia.readCaptures();
  await phoneMedia.read();
  expect(store.read().isMediaRead).toBe(false);
  // Changes the object that the runner already holds, so the next read succeeds; an empty list
  // also counts as read.
  Object.assign(media, { readMediaAttachments: async () => [] });
  await phoneMedia.read();
  expect(store.read().isMediaRead).toBe(true);
});

test('a photo that is stored while the phone is being read stays on the screen', async () => {
  const photo = { media_id: 'photo', question_id: 'stall', tipo: 'FOTO', name: 'foto.jpg' };
  // The first read returns an empty list after 20 ms, later ones return the photo at once. If two
  // reads ran side by side, the outdated empty list would arrive last, and it must not replace the
  // photo.
  const { store, phoneMedia } = openOnPhone({
    readMediaAttachments: vi
      .fn<() => Promise<object[]>>(async () => [photo])
      .mockImplementationOnce(() => pause(20, [])),
    readPendingMedia: async () => ({ items: [] }),
  }).runner;
  await Promise.all([phoneMedia.read(), phoneMedia.read()]);
  expect(store.read().media.items).toEqual([photo]);
});

// The first failure brings its own sentence, the second only a code, for which the notice must
// still give a reason.
test.each([
  [new CodedError('IMAGE_FILE_TOO_LARGE', 'Imagem excede o limite de 10 MB.'), 'Imagem excede o limite'],
  [new CodedError('LOCALFIRST_NOT_EDITABLE'), 'Esta execução já foi finalizada no aparelho'],
])('the worker is told why the phone refused a photo: %s', async (failure, reason) => {
  const { runner, told } = openOnPhone({
    saveMediaAttachment: () => Promise.reject(failure),
    readPendingMedia: async () => ({ items: [] }),
  });
  const file = new File(['photo'], 'foto.jpg', { type: 'image/jpeg' });
  await runner.media.keepFiles(photoQuestion, [{ id: 'f', kind: 'FOTO', file }]);
  expect(told).toEqual([expect.stringContaining(reason)]);
});
