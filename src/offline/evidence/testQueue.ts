/** Test setup: the evidence queue of the user `ana`, and a server whose responses can get lost. */
import { afterEach, beforeEach, vi } from 'vitest';
import { stubBrowser } from '../../client/testBrowser';
import type { NewEvidence } from './evidenceActions';
import { EVIDENCE_EVENT } from './evidenceEvents';
import { createEvidenceQueue } from './evidenceQueue';
import { EvidenceStore } from './evidenceStore';
import { TestServer } from './testServer';

export const ana = { environment: 'server', tenant: 'portal', user: 'ana' };
export const file = new Blob(['photo']);

export const photo = (id: string, changes: Partial<NewEvidence> = {}): NewEvidence => ({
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

function openTestSetup() {
  const server = new TestServer();
  const state = { now: Date.parse('2026-07-01'), isOnline: true, context: ana as typeof ana | null };
  const tabs: ReturnType<typeof createEvidenceQueue>[] = [];
  const openTab = () => {
    const queue = createEvidenceQueue({
      http: server.http,
      context: () => state.context,
      isOnline: () => state.isOnline,
      now: () => state.now,
    });
    window.addEventListener(EVIDENCE_EVENT, queue.abortObsoleteUpload);
    tabs.push(queue);
    return queue;
  };
  const queue = openTab();
  return {
    server,
    state,
    queue,
    tabs,
    openTab,
    async advanceTime(seconds: number) {
      state.now += seconds * 1000;
      await vi.advanceTimersByTimeAsync(seconds * 1000);
    },
    /** Stores evidence without trying to upload it. */
    async queued(id: string, changes?: Partial<NewEvidence>) {
      const { isOnline } = state;
      state.isOnline = false;
      const item = await queue.enqueueEvidence(photo(id, changes), file);
      await queue.wakeEvidenceQueue();
      state.isOnline = isOnline;
      return item;
    },
  };
}

type TestSetup = ReturnType<typeof openTestSetup>;

/** Creates a new setup before each test. Its timers run in real time, or faster with `advanceTime`. */
export function createTestSetup(): TestSetup {
  const present = {} as TestSetup;

  beforeEach(() => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
    stubBrowser();
    Object.assign(present, openTestSetup());
  });

  afterEach(async () => {
    // offline, the queue stops: it would otherwise hold a lock that later tests need
    present.state.isOnline = false;
    for (const tab of present.tabs) await tab.wakeEvidenceQueue();
    vi.useRealTimers();
    const { items, removals } = await EvidenceStore.listItemsAndRemovals();
    for (const { key } of [...items, ...removals]) await EvidenceStore.remove(key);
  });
  return present;
}
