import { beforeEach, expect, test } from 'vitest';
import { SampleRandom } from '../../../standins/backend/sample/random';
import { startTestServer } from '../../../standins/backend/testing/testServer';
import { stubBrowser } from '../../client/testBrowser';
import { meetCrew } from './crew';
import { Killed } from './mishaps';
import { PhoneInUse } from './phoneInUse';
import type { Worker } from './worker';

let phone: PhoneInUse;
let worker: Worker;
let moment: (name: string) => void;

beforeEach(async () => {
  stubBrowser();
  moment = () => {};
  const server = await startTestServer();
  phone = new PhoneInUse(server, async (name) => moment(name));
  const [joao] = await meetCrew(server, new SampleRandom('a quiet day'));
  if (!joao) throw new Error('Nobody works today.');
  worker = joao;
  await worker.office.handOut(worker.identity.usuarioId, 3);
  await phone.signIn(worker.email, worker.office.portal.nome);
  await phone.app.packages.sync(worker.identity);
});

/** Fills in the first execution of the list. */
async function answer() {
  const { items } = await phone.app.packages.readRoutine(worker.identity);
  const page = await worker.lookAt(phone.app, items[0]?.id ?? '');
  if (!page) throw new Error('There is nothing to fill in.');
  await worker.remark(phone, page);
  return page;
}

test('one sync repeats a draft whose receipt got lost, and sends what has changed since', async () => {
  await answer();
  moment = (name) => {
    if (/after POST .*db-first/.test(name)) phone.line.isConnected = false;
  };
  await phone.app.runner.queue.sync(worker.identity);
  moment = () => {};
  phone.line.isConnected = true;
  const page = await answer();
  await phone.app.runner.queue.sync(worker.identity);
  expect(phone.postmarks.repeated).toBe(1);
  expect(await worker.office.held(page.executionId)).toBe(page.content);
});

test('wherever a download is cut off, the list of the day can still be read', async () => {
  const ids = [...worker.office.portal.execucoes.keys()];
  let isWhole = false;
  for (let commits = 1; !isWhole; commits += 1) {
    // whatever is moved comes in a new version
    await worker.office.move(ids);
    let left = commits;
    moment = (name) => {
      if (name === 'after commitTransaction' && --left === 0) phone.kill();
    };
    isWhole = await phone
      .during(() => phone.app.packages.sync(worker.identity))
      .then(
        () => true,
        (failure) => {
          if (failure instanceof Killed) return false;
          throw failure;
        },
      );
    moment = () => {};
    await phone.app.guard.period(worker.identity).transaction('unlock', async () => {});
    const { items } = await phone.app.packages.readRoutine(worker.identity);
    expect(items.map(({ id }) => id).sort()).toEqual(ids.sort());
  }
});
