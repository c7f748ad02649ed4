import { expect, test } from 'vitest';
import type { WorkPackagePage } from '../../form/records/workPackageRecords';
import { sha256Hex } from '../../text/data/digests';
import { IllustrationCache } from '../illustrations/illustrationCache';
import { extractIllustrationReferences } from '../illustrations/references';
import { createLocalFirstRunnerCoordinator } from '../localFirst/runner/coordinator';
import type { LocalFirstWorld } from '../localFirst/runner/localWork';
import { openConnectedPhone } from '../localFirst/testConnection';
import { MobileWorkPackageCoordinator } from './coordinator';

async function downloadTheDay() {
  const { phone, period, worker, identity } = await openConnectedPhone();
  const office = { hasPictures: true };
  const illustrations = new IllustrationCache({
    period: () => period,
    phone,
    async download({ snapshotDigest }, _, referenceDigest) {
      if (!office.hasPictures) throw new Error('The server is busy.');
      const bytes = new TextEncoder().encode(referenceDigest);
      const answer = { mime: 'image/jpeg', contract: '1', snapshotDigest, referenceDigest };
      return { ...answer, bytes, sha256: await sha256Hex(bytes) };
    },
  });
  const world = { supported: () => true, connected: () => true, period: () => period, changed() {} };
  const runnerWorld: Partial<LocalFirstWorld> = {
    ...world,
    phone,
    illustrations,
    sendDbFirst: (id, body) => worker.call(`POST /execucoes/${id}/sincronizacao-local/db-first`, body),
  };
  const runner = createLocalFirstRunnerCoordinator(runnerWorld as LocalFirstWorld);
  const packages = new MobileWorkPackageCoordinator({
    ...world,
    download: async (request) =>
      (await worker.call<WorkPackagePage>('POST /execucoes/minha-rotina/pacote', request)).data,
    probeRemovedExecutionStatus: () => Promise.reject(new Error('Nothing was removed.')),
    executions: runner.preparation,
    removeFromLists: async () => {},
  });
  await packages.sync(identity);

  /** The first execution whose form shows a picture, and the question that does. */
  async function openIllustrated() {
    for (const { id } of (await packages.readRoutine(identity)).items) {
      const view = await runner.reading.read(identity, id);
      const [shown] = view ? extractIllustrationReferences(view.records.prepared.plan.snapshot) : [];
      if (shown) return { id, questionId: shown.questionId };
    }
    throw new Error('No form shows a picture.');
  }
  const { id, questionId } = await openIllustrated();
  return {
    phone,
    office,
    id,
    begin: () => runner.filling.saveFinalObservation(identity, id, 'Falta uma chave'),
    send: () => runner.queue.sync(identity),
    look: () => runner.reading.readIllustration(identity, id, questionId),
    canBeFilled: () =>
      runner.reading.verify(identity, id).then(
        () => true,
        () => false,
      ),
    /** What the list says of it after another download, and whether that had everything. */
    async download() {
      const isWhole = await packages.sync(identity, { retryPreparations: true }).then(
        () => true,
        () => false,
      );
      const { items } = await packages.readRoutine(identity);
      return { isWhole, operational: items.find((item) => item.id === id)?.operational };
    },
  };
}

test.each([
  ['kept on the phone alone', false],
  ['known to the server as begun', true],
])(
  'a picture that got lost locks no work that is %s, and comes with the next download',
  async (_, isSent) => {
    const day = await downloadTheDay();
    await day.begin();
    if (isSent) await day.send();
    day.phone.disk.media.clear();
    await expect(day.look()).rejects.toThrow('MEDIA_NOT_FOUND');
    expect(await day.canBeFilled()).toBe(true);

    day.office.hasPictures = false;
    expect(await day.download()).toEqual({ isWhole: false, operational: 'READY' });
    expect(await day.canBeFilled()).toBe(true);
    day.office.hasPictures = true;
    expect(await day.download()).toEqual({ isWhole: true, operational: 'READY' });
    expect(await day.look()).toMatchObject({ mime: 'image/jpeg' });
  },
);
