/*
 * Checks what the phone's media do when reads fail, overlap or contradict a save. Each test gives
 * testRunner a fake media store with a few methods, acts through phoneMedia or saveFiles, and then
 * looks at the runner's state, the messages told to the worker or the names that the fake has
 * recorded. The fake is cast to never, so the compiler doesn't report a method that it lacks.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import type { DraftFile } from '../../../../form/filling/answerDraft';
import { question, section } from '../../../../form/testForm';
import type { PendingCapture } from '../../../../offline/localFirst/records/media';
import type { LocalMedia } from '../../../../offline/localFirst/runner/localMedia';
import { CodedError, throwCoded } from '../../../../text/data/codedErrors';
import { testRunner } from '../../testRunner';

const photoQuestion = question('stall', { tipo_pergunta_codigo: 'FOTO' });

/**
 * The identity may be empty but must not be null, as PhoneMedia returns early without one.
 */
function openOnPhone(media: object) {
  return testRunner(
    [section('s', [photoQuestion])],
    { _localfirst: true, _localfirst_state: 'EM_PREENCHIMENTO_LOCAL' },
    { localFirst: { media } as never, identity: {} as never },
  );
}

/** Adds a photo from the camera or the gallery, as the question's card does. */
function pick({ store, media }: ReturnType<typeof openOnPhone>['runner'], name: string): Promise<void> {
  const file = new File(['photo'], name, { type: 'image/jpeg' });
  const files: DraftFile[] = [{ id: 'f', kind: 'FOTO', file }];
  // The draft must be in the store before the save, as recovery looks there for photos that are
  // still uploading.
  store.dispatch({ type: 'draftEdited', questionId: 'stall', changes: { files } });
  return media.saveFiles(photoQuestion, files);
}

test('doesn’t assume that there are no photos while the phone can’t list them', async () => {
  const media = {
    readMediaAttachments: async () => throwCoded('OFFLINE_SCOPE_LOCKED'),
    readPendingMedia: async () => ({ items: [] }),
  };
  const { store, phoneMedia } = openOnPhone(media).runner;
  // This read succeeds and puts the captures into the store, but that alone must not count as
  // having read the media.
  await phoneMedia.readPendingCameraPhotos();
  await phoneMedia.refreshMedia();
  expect(store.getState().isMediaRead).toBe(false);
  Object.assign(media, { readMediaAttachments: async () => [] });
  await phoneMedia.refreshMedia();
  expect(store.getState().isMediaRead).toBe(true);
});

test('keeps showing a new photo if an older request for the list of photos ends later', async () => {
  // Without has_preview, no thumbnail is requested, so the fake needs no readMediaPreview.
  const photo = { media_id: 'photo', question_id: 'stall', tipo: 'FOTO', name: 'foto.jpg' };
  const { store, phoneMedia } = openOnPhone({
    readMediaAttachments: vi
      .fn<() => Promise<object[]>>(async () => [photo])
      .mockImplementationOnce(() => pause(20, [])),
    readPendingMedia: async () => ({ items: [] }),
  }).runner;
  // The first call gets turn 1 and an empty list after 20 ms, the second gets turn 2 and the photo
  // at once. When the first one ends, its turn is no longer the latest, so its empty list is
  // dropped.
  await Promise.all([phoneMedia.refreshMedia(), phoneMedia.refreshMedia()]);
  expect(store.getState().media.items).toEqual([photo]);
});

const capture = (name: string) => ({ capture_name: name, question_id: 'stall' }) as PendingCapture;
const cameraName = () => `tovalin-camera-${crypto.randomUUID()}.jpg`;

test('recovers camera photos of an earlier visit, but not one that is just being stored', async () => {
  const captures = [capture(cameraName())];
  const recovered: string[] = [];
  const { runner } = openOnPhone({
    async registerPendingCameraCapture(_: unknown, _id: string, { captureName }: { captureName: string }) {
      captures.push(capture(captureName));
      return { items: captures };
    },
    // Never settles, which keeps the new photo in the state of being stored.
    saveMediaAttachment: () => new Promise(() => {}),
    readMediaAttachments: async () => [],
    readPendingMedia: async () => ({ items: captures }),
    async recoverPendingMedia(...[, , , isLeft]: Parameters<LocalMedia['recoverPendingMedia']>) {
      recovered.push(...captures.filter((each) => isLeft?.(each)).map(({ capture_name }) => capture_name));
      return { recovered: 0, missing: [], errors: [] };
    },
  });
  // Not awaited, as this save never ends.
  void pick(runner, cameraName());
  // The photo is registered before it is stored, so the second capture shows that the save is
  // under way.
  await vi.waitFor(() => expect(captures).toHaveLength(2));
  await runner.phoneMedia.refreshMedia({ recover: true });
  expect(recovered).toEqual([captures[0]?.capture_name]);
});

test('shows no error if saving a photo seems to fail, but the phone has stored it', async () => {
  const name = cameraName();
  const { runner, told } = openOnPhone({
    registerPendingCameraCapture: async () => ({ items: [capture(name)] }),
    saveMediaAttachment: async () => throwCoded('OFFLINE_SCOPE_LOCKED'),
    // The list contains the picked photo's name, although the save was rejected.
    readMediaAttachments: async () => [{ media_id: 'photo', question_id: 'stall', tipo: 'FOTO', name }],
    readPendingMedia: async () => ({ items: [] }),
  });
  await pick(runner, name);
  expect(told).toEqual([]);
});

test.each([
  [new CodedError('IMAGE_FILE_TOO_LARGE', 'Imagem excede o limite de 10 MB.'), 'Imagem excede o limite'],
  [new CodedError('LOCALFIRST_NOT_EDITABLE'), 'Esta execução já foi finalizada no aparelho'],
])('if the phone refuses a photo with “%s”, shows “%s”', async (failure, reason) => {
  const { runner, told } = openOnPhone({
    saveMediaAttachment: () => Promise.reject(failure),
    readMediaAttachments: async () => [],
    readPendingMedia: async () => ({ items: [] }),
  });
  // This name isn't one of a camera capture, so nothing is registered and the fake can do without
  // registerPendingCameraCapture.
  await pick(runner, 'foto.jpg');
  expect(told).toEqual([expect.stringContaining(reason)]);
});
