import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, type MockInstance, test, vi } from 'vitest';
import { stubBrowser } from '../../client/testBrowser';
import type { NewEvidence } from './evidenceChanges';
import { EVIDENCE_CONFIRMED_EVENT } from './evidenceEvents';
import { createEvidenceQueue } from './evidenceQueue';
import { EvidenceStore } from './evidenceStore';
import { backoff } from './sending/evidencePump';
import { TestServer } from './testServer';

const ana = { environment: 'server', tenant: 'portal', user: 'ana' };
const file = new Blob(['photo']);

let world: ReturnType<typeof openWorld>;

function openWorld() {
  const server = new TestServer();
  const state = { now: 1000, isOnline: true, context: ana as typeof ana | null };
  const queue = createEvidenceQueue({
    http: server.http,
    context: () => state.context,
    isOnline: () => state.isOnline,
    now: () => state.now,
  });
  return { server, state, queue };
}

const photo = (id: string, changes: Partial<NewEvidence> = {}): NewEvidence => ({
  ...ana,
  execution: 'execution',
  question: 'question',
  snapshot: '["version","frozen"]',
  client_upload_id: id,
  type: 'FOTO',
  name: 'fachada.jpg',
  mime: 'image/jpeg',
  size: 5,
  answer: { pergunta_id: 'question' },
  ...changes,
});

/** Stored, and not yet tried. */
async function queued(id: string, changes?: Partial<NewEvidence>) {
  const { state, queue } = world;
  const { isOnline } = state;
  state.isOnline = false;
  const item = await queue.enqueueEvidence(photo(id, changes), file);
  await queue.wakeEvidenceQueue();
  state.isOnline = isOnline;
  return item;
}

let timers: MockInstance<typeof setTimeout>;

beforeEach(() => {
  timers = vi.spyOn(globalThis, 'setTimeout');
  stubBrowser();
  world = openWorld();
});

afterEach(async () => {
  // the pump would look again every few seconds, and hold the lock when that of a later test wants it
  world.state.isOnline = false;
  await world.queue.wakeEvidenceQueue();
  for (const { value } of timers.mock.results) clearTimeout(value);
  timers.mockRestore();
  for (const { key } of await EvidenceStore.list()) await EvidenceStore.remove(key);
});

test('an upload whose answer was lost is confirmed later, and not repeated', async () => {
  const { server, state, queue } = world;
  const confirmed = vi.fn();
  window.addEventListener(EVIDENCE_CONFIRMED_EVENT, confirmed);
  const { key } = await queued('1');
  server.mishap = 'lost';
  await queue.wakeEvidenceQueue();
  expect(await EvidenceStore.get(key)).toMatchObject({ state: 'RETRY', attempts: 1, nextAttempt: 3000 });

  await queue.wakeEvidenceQueue();
  expect(await EvidenceStore.get(key)).toMatchObject({ attempts: 1 });
  state.now = 3000;
  await queue.wakeEvidenceQueue();
  expect(await EvidenceStore.list()).toEqual([]);
  expect([server.uploads, server.media.length, server.answers.length]).toEqual([1, 1, 1]);
  expect(confirmed).toHaveBeenCalledOnce();
});

test('photos that were picked together reach the server in their order', async () => {
  const { server, state, queue } = world;
  state.isOnline = false;
  await Promise.all(['3', '1', '2'].map((id) => queue.enqueueEvidence(photo(id), file)));
  await queue.wakeEvidenceQueue();
  state.isOnline = true;
  await queue.wakeEvidenceQueue();
  expect(server.media.map((sent) => sent.client_upload_id)).toEqual(['3', '1', '2']);
});

test.each([
  [401, 'RETRY'],
  [429, 'RETRY'],
  [503, 'RETRY'],
  [413, 'BLOQUEADO'],
])('after a refusal with %i the photo is %s, and still there', async (status, state) => {
  const { key } = await queued('1');
  world.server.mishap = status;
  await world.queue.wakeEvidenceQueue();
  expect(await EvidenceStore.get(key)).toMatchObject({ state });
  expect(await (await EvidenceStore.original(key))?.blob.text()).toBe('photo');
});

test('a refused photo is sent again by itself, ever more seldom', async () => {
  const { server, state, queue } = world;
  await queued('1');
  const attempts: number[] = [];
  for (let minute = 0; minute < 60; minute += 1) {
    server.mishap = 413;
    await queue.wakeEvidenceQueue();
    if (server.uploads > attempts.length) attempts.push(minute);
    state.now += 60_000;
  }
  expect(attempts).toEqual([0, 6, 17, 38]);
});

test('the pauses between attempts grow up to a minute', () => {
  expect([1, 2, 3, 6, 9].map(backoff)).toEqual([2000, 4000, 8000, 60_000, 60_000]);
});

test('a photo finds its place when its question is answered in the same moment', async () => {
  const { server, state, queue } = world;
  await queued('1');
  const { get } = server.http;
  server.http.get = async (path: string) => {
    const seen = await get(path);
    if (path.endsWith('/respostas')) server.answers = [{ id: 'other', pergunta_id: 'question' }];
    return seen as never;
  };
  await queue.wakeEvidenceQueue();
  state.now += 2000;
  await queue.wakeEvidenceQueue();
  expect(server.media).toMatchObject([{ resposta_id: 'other' }]);
});

test('a photo waits no longer because the phone’s clock is put back', async () => {
  const { server, state, queue } = world;
  await queued('1');
  server.mishap = 503;
  state.now = Date.parse('2031-01-01');
  await queue.wakeEvidenceQueue();
  state.now = Date.parse('2030-01-01');
  await queue.wakeEvidenceQueue();
  expect(server.media).toHaveLength(1);
});

test('an execution that was closed meanwhile blocks its photos, and people learn why', async () => {
  const { server, queue } = world;
  const { key } = await queued('1');
  server.status = 'CANCELADA';
  await queue.wakeEvidenceQueue();
  expect(await EvidenceStore.get(key)).toMatchObject({
    state: 'BLOQUEADO',
    error: 'Execução não aceita mais evidências. O arquivo foi preservado neste dispositivo.',
  });
  await expect(queue.waitEvidence('execution')).rejects.toThrow('Há evidências com erro.');
});

test('photos of another Portal rest until somebody there tries again', async () => {
  const { server, state, queue } = world;
  const { key } = await queued('1');
  state.context = { ...ana, tenant: 'other' };
  await queue.wakeEvidenceQueue();
  await queue.retryEvidence(key);
  state.context = ana;
  await queue.wakeEvidenceQueue();
  expect(await EvidenceStore.get(key)).toMatchObject({ state: 'PAUSADO', attempts: 0 });

  await queue.retryEvidence(key);
  await queue.waitEvidence('execution');
  expect(server.media).toHaveLength(1);
});

test('an upload goes on when only the token is new, and is cut off in another Portal', async () => {
  const { server, state, queue } = world;
  const { key } = await queued('1');
  server.mishap = new Promise(() => {});
  const run = queue.wakeEvidenceQueue();
  await vi.waitFor(() => expect(server.uploads).toBe(1));
  state.context = { ...ana };
  queue.cutOffHopeless();
  expect(await Promise.race([run, new Promise((resolve) => setTimeout(resolve, 50, 'going on'))])).toBe(
    'going on',
  );

  state.context = { ...ana, tenant: 'other' };
  queue.cutOffHopeless();
  await run;
  expect(await EvidenceStore.get(key)).toMatchObject({ state: 'PAUSADO' });
  expect(server.media).toEqual([]);
});

test('an upload that meets the end of the session goes on when the same person is back', async () => {
  const { server, state, queue } = world;
  const { key } = await queued('1');
  server.mishap = new Promise(() => {});
  const run = queue.wakeEvidenceQueue();
  await vi.waitFor(() => expect(server.uploads).toBe(1));
  state.context = null;
  queue.cutOffHopeless();
  await run;
  expect(await EvidenceStore.get(key)).toMatchObject({ state: 'RETRY' });

  Object.assign(state, { context: ana, now: 60_000 });
  await queue.wakeEvidenceQueue();
  expect(server.media).toHaveLength(1);
});

test('a finish refuses when a photo came while it waited', async () => {
  const { queue } = world;
  const finish = vi.fn(async () => 'finished');
  const storing = queued('1');
  await expect(queue.finalizeWithEvidence('execution', ana, finish)).rejects.toThrow('Novas evidências');
  await storing;
  await queue.waitEvidence('execution');
  expect(await queue.finalizeWithEvidence('execution', ana, finish)).toBe('finished');
  expect(finish).toHaveBeenCalledOnce();
});

test('only what the server surely lacks can be removed', async () => {
  const { server, state, queue } = world;
  const fresh = await queued('1');
  await queue.removeEvidence(fresh.key);
  expect(await EvidenceStore.list()).toEqual([]);

  const { key } = await queued('2');
  server.mishap = 'lost';
  await queue.wakeEvidenceQueue();
  state.isOnline = false;
  await expect(queue.removeEvidence(key)).rejects.toThrow('resultado indeterminado');
  state.isOnline = true;
  await expect(queue.removeEvidence(key)).rejects.toThrow('já confirmada no servidor');
  expect(await EvidenceStore.list()).toEqual([]);
});

test('evidence of an execution created on the phone rests until the server knows it', async () => {
  const { server, state, queue } = world;
  const own = { execution: 'local', snapshot: '["form","question"]', awaitsExecution: true } as const;
  await queued('1', own);
  await queued('2', { ...own, type: 'ASSINATURA' });
  await queued('3', { ...own, type: 'ASSINATURA' });
  for (const context of [ana, { ...ana, tenant: 'other' }, ana]) {
    state.context = context;
    await queue.wakeEvidenceQueue();
  }
  const resting = await queue.executionEvidence('local');
  expect(resting.map((item) => [item.client_upload_id, item.state])).toEqual([
    ['1', 'AGUARDANDO'],
    ['3', 'AGUARDANDO'],
  ]);

  const lost = await queued('4', { ...own, question: 'deleted since' });
  expect(await queue.ofCreated.handOver('local', 'execution')).toEqual(['deleted since']);
  await queue.ofCreated.handOver('local', 'execution');
  await queue.waitEvidence('execution');
  expect(server.media).toMatchObject([
    { execucao_id: 'execution', tipo: 'FOTO', client_upload_id: '1' },
    { execucao_id: 'execution', tipo: 'ASSINATURA', client_upload_id: '3' },
  ]);
  expect((await EvidenceStore.list()).map(({ key }) => key)).toEqual([lost.key]);
});

test('a photo that a former version has sent where its question is gone comes back, and holds up no finish', async () => {
  const { ofCreated } = world.queue;
  const { key } = await queued('1', { question: 'deleted since', snapshot: '["version","deleted since"]' });
  await EvidenceStore.update(key, { state: 'BLOQUEADO', nextAttempt: world.state.now });
  expect(await ofCreated.handOver('local', 'execution')).toEqual(['deleted since']);
  expect([...(await ofCreated.waitingExecutions())]).toEqual(['local']);
});
