/*
 * Checks what happens to downloaded executions when images of their forms can't be fetched or
 * vanish from the phone, and which vault access a camera photo asks for. `connectPhone` joins the
 * work package coordinator and the local-first runner on one phone and vault session, and runs a
 * callback before each image is served. `downloadTheDay` builds on it: it syncs once with images
 * available, picks an execution with an illustration and returns the actions that the tests
 * combine. Tests lose images by clearing the phone's media, and make downloads fail through the
 * shared `office` object.
 */
import { expect, test } from 'vitest';
import { Gate } from '../../../standins/backend/testing/gate';
import type { FormQuestion } from '../../form/records/formRecords';
import type { WorkPackagePage } from '../../form/records/workPackageRecords';
import { CodedError, errorCodeOf } from '../../text/data/codedErrors';
import { sha256Hex } from '../../text/data/digests';
import { IllustrationCache } from '../illustrations/illustrationCache';
import { extractIllustrationReferences } from '../illustrations/illustrationReferences';
import { createLocalFirstRunnerCoordinator } from '../localFirst/runner/coordinator';
import type { LocalFirstDeps } from '../localFirst/runner/localWork';
import { openConnectedPhone } from '../localFirst/testConnection';
import type { VaultAccess } from '../vault/authorization/guard';
import { MobileWorkPackageCoordinator } from './coordinator';

/**
 * Either condition suffices: a question of another type also takes a photo if `exige_foto` is set.
 */
const takesPhotos = ({ tipo_pergunta_codigo: type, exige_foto }: FormQuestion) =>
  type === 'FOTO' || exige_foto;

/** `sendPicture` is awaited before each image is sent. */
async function connectPhone(sendPicture: () => Promise<void>) {
  const { phone, vaultSession, worker, identity } = await openConnectedPhone();
  const illustrations = new IllustrationCache({
    vaultSession: () => vaultSession,
    phone,
    // The digest's own text serves as the image, so different references get different bytes, and
    // `sha256` matches what is sent. If `sendPicture` rejects, the download fails before any
    // response exists.
    async download({ snapshotDigest }, _, referenceDigest) {
      await sendPicture();
      const bytes = new TextEncoder().encode(referenceDigest);
      const response = { mime: 'image/jpeg', contract: '1', snapshotDigest, referenceDigest };
      return { ...response, bytes, sha256: await sha256Hex(bytes) };
    },
  });
  // Both coordinators get the same session object, so a method replaced on it later affects both.
  const deps = {
    supported: () => true,
    connected: () => true,
    vaultSession: () => vaultSession,
    changed() {},
  };
  const localFirstDeps: Partial<LocalFirstDeps> = {
    ...deps,
    phone,
    illustrations,
    sendDbFirst: (id, body) => worker.call(`POST /execucoes/${id}/sincronizacao-local/db-first`, body),
  };
  // The cast hides that some dependencies may be absent. A test that reaches one not listed above
  // finds it undefined at run time.
  const runner = createLocalFirstRunnerCoordinator(localFirstDeps as LocalFirstDeps);
  const packages = new MobileWorkPackageCoordinator({
    ...deps,
    download: async (request) =>
      (await worker.call<WorkPackagePage>('POST /execucoes/minha-rotina/pacote', request)).data,
    probeRemovedExecutionStatus: () => Promise.reject(new Error('Nothing was removed.')),
    executions: runner.preparation,
    removeFromLists: async () => {},
  });
  return { phone, vaultSession, worker, identity, runner, packages };
}

async function downloadTheDay() {
  // Read anew at each image request, so changing the flag takes effect without connecting the
  // phone again.
  const server = { hasPictures: true };
  const { phone, vaultSession, identity, runner, packages } = await connectPhone(async () => {
    if (!server.hasPictures) throw new Error('The server is busy.');
  });
  await packages.sync(identity);

  /** Finds the first execution whose form has an illustration, and the question that shows it. */
  async function openIllustrated() {
    for (const { id } of (await packages.readRoutine(identity)).items) {
      const view = await runner.reading.read(identity, id);
      // An unreadable view or a form without illustrations leaves `shown` undefined, and the
      // search goes on with the next execution.
      const [shown] = view ? extractIllustrationReferences(view.records.prepared.plan.snapshot) : [];
      if (shown) return { id, questionId: shown.questionId };
    }
    throw new Error('No form shows a picture.');
  }
  const { id, questionId } = await openIllustrated();
  return {
    phone,
    office: server,
    vaultSession,
    id,
    // Saving an observation is the local work by which the tests begin the execution.
    begin: () => runner.filling.saveFinalObservation(identity, id, 'Falta uma chave'),
    /** Takes a photo, as if the app had ended before the question stored it. `meanwhile` is called just before. */
    async photograph(meanwhile = () => {}) {
      const view = (await runner.reading.read(identity, id)) ?? expect.fail();
      const question = view.records.prepared.plan.questions.find(takesPhotos) ?? expect.fail();
      const bytes = new TextEncoder().encode('photo');
      const sha256 = await sha256Hex(bytes);
      // Called only after the reading and hashing above, so that a hook set here sees just what
      // registering the capture does.
      meanwhile();
      await runner.media.registerPendingCameraCapture(identity, id, {
        questionId: question.id,
        captureName: phone.takePhoto(bytes),
        size: bytes.length,
        sha256,
      });
    },
    send: () => runner.queue.sync(identity),
    readIllustration: () => runner.reading.readIllustration(identity, id, questionId),
    // The result of `verify` doesn't matter, only whether it rejects; the reason for a rejection
    // is dropped.
    canBeFilled: () =>
      runner.reading.verify(identity, id).then(
        () => true,
        () => false,
      ),
    /** Downloads again. Returns the error code, if any, and whether the execution can be filled. */
    async download() {
      // A failed sync is turned into its code instead of ending the test, because the list is read
      // afterwards in either case. Success gives null.
      const failure = await packages
        .sync(identity, { retryPreparations: true })
        .then(() => null, errorCodeOf);
      const { items } = await packages.readRoutine(identity);
      return { failure, operational: items.find((item) => item.id === id)?.operational };
    },
  };
}

const PARTIAL = 'WORK_PACKAGE_PREPARATION_PARTIAL';

test('stores the other executions of a page while one waits for an image that doesn’t arrive', async () => {
  const images = { requested: 0, given: new Gate() };
  const { worker, identity, packages } = await connectPhone(async () => {
    // Request 1 fails at once, so `storeNewExecutions` stores nothing and each execution is stored
    // by itself. Request 2 and later ones wait at the gate and fail once it opens.
    images.requested += 1;
    // the first failure keeps the page from being stored in one transaction
    if (images.requested > 1) await images.given.opened;
    throw new Error('The server is busy.');
  });
  // Fetches the page separately, just to learn which ids the phone should end up with.
  const request = { version: 1, known: [] };
  const { data } = await worker.call<WorkPackagePage>('POST /execucoes/minha-rotina/pacote', request);
  const readItems = () =>
    Promise.all(data.items.map(({ id }) => packages.store.readItem(identity, String(id))));
  const countMissing = async () => (await readItems()).filter((item) => item === null).length;

  // Not awaited yet: the download has to stay pending while the store is polled.
  const download = packages.sync(identity);
  // One missing item means that all others of the page were stored, although the download is still
  // held up.
  await expect.poll(countMissing, { timeout: 30_000 }).toBe(1);
  // Must come before the next line, which would otherwise wait for a download that is still held
  // at the gate.
  images.given.open();
  await expect(download).rejects.toThrow(PARTIAL);
});

test.each([
  ['started only on the phone', false],
  ['started on the server, too,', true],
])(
  'an execution %s can be filled even before an image that the phone has lost is restored',
  async (_, isSent) => {
    const day = await downloadTheDay();
    await day.begin();
    if (isSent) await day.send();
    day.phone.disk.media.clear();
    // Proves that the image is really gone; otherwise the checks below would show nothing.
    await expect(day.readIllustration()).rejects.toThrow('MEDIA_NOT_FOUND');
    expect(await day.canBeFilled()).toBe(true);

    day.office.hasPictures = false;
    // `restoreLostImages` marks the item with `preparation_failed` but leaves it `READY`, hence a
    // failure code together with a fillable execution.
    expect(await day.download()).toEqual({ failure: PARTIAL, operational: 'READY' });
    expect(await day.canBeFilled()).toBe(true);
    day.office.hasPictures = true;
    expect(await day.download()).toEqual({ failure: null, operational: 'READY' });
    expect(await day.readIllustration()).toMatchObject({ mime: 'image/jpeg' });
  },
);

test('a lost image of the form doesn’t block an execution for which the worker has just taken a photo', async () => {
  const day = await downloadTheDay();
  // Unlike the test above, `begin` isn't called: the pending photo is the only work that the
  // worker has done on this execution.
  await day.photograph();
  day.phone.disk.media.clear();
  await expect(day.readIllustration()).rejects.toThrow('MEDIA_NOT_FOUND');
  day.office.hasPictures = false;
  expect(await day.download()).toEqual({ failure: PARTIAL, operational: 'READY' });
});

// With an open vault, one urgent transaction is enough. With a closed one, the urgent attempt is
// refused and a second with `resume` follows, which gives two entries.
test.each([
  ['before all waiting vault transactions', false, ['urgent']],
  ['after the screen lock if the vault is closed', true, ['urgent', 'resume']],
])('records a photo from the camera %s', async (_, isClosed, expected) => {
  const day = await downloadTheDay();
  const accesses: VaultAccess[] = [];
  await day.photograph(() => {
    const { transaction } = day.vaultSession;
    day.vaultSession.transaction = async (access, work) => {
      // Noted before the refusal below, so that failed attempts count too.
      accesses.push(access);
      if (isClosed && access === 'urgent') throw new CodedError('OFFLINE_SCOPE_LOCKED');
      return transaction(access, work);
    };
  });
  expect(accesses).toEqual(expected);
});
