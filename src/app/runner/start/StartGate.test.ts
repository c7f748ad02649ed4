/*
 * Tests when the start position is captured, kept or refused, by running a test runner against a
 * small fake of the phone's stores. The variables at the top are what the phone has stored. They
 * outlive a call of `open`, so a second `open` in the same test acts as a restart of the app: the
 * runner and device are new, the execution and its records are not. Tests steer the location
 * through `device`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { stubBrowser } from '../../../client/testBrowser';
import type { GeolocationCapture } from '../../../form/records/executionRecords';
import { question, section } from '../../../form/testForm';
import type { MediaIndexItem, PendingCapture } from '../../../offline/localFirst/records/media';
import type { RunnerExecution } from '../opened/openedExecution';
import type { RunnerDeps } from '../opened/runnerDeps';
import { testRunner } from '../testRunner';

/**
 * Makes only the recording of the start position fail; answers and photos are still stored.
 */
let isStorageBroken: boolean;
let position: GeolocationCapture | null;
let executionId: string;
/** Camera photos that aren't stored with a question yet. */
let captures: PendingCapture[];
let photos: MediaIndexItem[];

beforeEach(() => {
  stubBrowser();
  vi.spyOn(console, 'warn').mockReturnValue();
  isStorageBroken = false;
  position = null;
  captures = [];
  photos = [];
  // A new id for each test keeps apart what is stored by execution id, such as a pending start
  // position.
  executionId = crypto.randomUUID();
});

/**
 * A photo moves in one direction: registering it puts it in `captures`, and only a recovery moves
 * it on to `photos`. The two lists thus show how far it has come.
 */
const media = {
  async registerPendingCameraCapture(_: unknown, _id: string, { captureName }: { captureName: string }) {
    captures = [{ capture_name: captureName, question_id: 'who' } as PendingCapture];
    return { items: captures };
  },
  readPendingMedia: async () => ({ items: captures }),
  readMediaAttachments: async () => photos,
  async recoverPendingMedia() {
    const recovered = captures.length;
    photos = captures.map(({ capture_name: name }) => ({ name }) as MediaIndexItem);
    captures = [];
    return { recovered, missing: [], errors: [] };
  },
};

/** Opens an execution on the phone whose form requires a start position. */
function open(execution: Partial<RunnerExecution> = {}) {
  const sections = [section('s', [question('who')])];
  const filling = {
    save: async (_: unknown, _id: string, payload: object) => payload,
    async recordStartGeolocation(_: unknown, _id: string, capture: GeolocationCapture) {
      if (isStorageBroken) throw new Error('disk');
      // The first position wins, so a later capture can't replace the record of the real start.
      position ??= capture;
      return position;
    },
  };
  const opened = testRunner(
    sections,
    {
      status: 'PENDENTE',
      geolocalizacao_modo_efetivo: 'EXIGE_INICIO_E_FINALIZACAO',
      _localfirst: true,
      _localfirst_state: 'EM_PREENCHIMENTO_LOCAL',
      ...execution,
    },
    { executionId, identity: {}, localFirst: { filling, media } } as unknown as RunnerDeps,
  );
  const leave = opened.runner.gate.beginStartPositionCheck();
  return { ...opened, leave };
}

async function answer({ runner, type, device }: ReturnType<typeof open>, text: string) {
  type('who', text);
  await runner.saving.saveAnswer('who');
  await device.advanceTime();
}

/** Fields of the phone's copy after its first answer. */
const BEGUN = { status: 'EM_ANDAMENTO', _localfirst_started: true } as const;
const STARTED_AT = '2030-05-06T12:00:00.000Z';

// Each case interrupts the first visit in another way and lists what must be stored in the end:
// the failed attempt, or the position that was found, both with the time of the first visit.
test.each<[string, (visit: ReturnType<typeof open>) => Promise<unknown>, object]>([
  [
    'was ended by the phone before a position was found',
    async () => {},
    { tentativa_em: STARTED_AT, codigo_erro: 'TIMEOUT' },
  ],
  [
    'was left before its position could be stored',
    async ({ device, leave }) => {
      // Must come before `find`, or the position would be stored at once and nothing would be left
      // to recover.
      isStorageBroken = true;
      await device.find();
      leave();
      await device.advanceTime();
    },
    { latitude: -19.9, capturado_em: STARTED_AT },
  ],
])(
  'when a form is reopened, doesn’t capture the start position again if the first visit %s',
  async (_, interrupt, kept) => {
    const first = open();
    await answer(first, 'Ana');
    await interrupt(first);

    isStorageBroken = false;
    const next = open(BEGUN);
    await answer(next, 'Ana e Bia');
    // The second device was never asked, so the record comes from the first visit. Even a TIMEOUT
    // counts as a start position here and doesn't block.
    expect(next.device.requests).toEqual([]);
    expect(position).toMatchObject(kept);
    expect(next.runner.store.getState().positions).toMatchObject({ start: kept, block: null });
  },
);

test('an execution’s start is the time of its first photo, even if the app ended before storing it', async () => {
  const first = open();
  // Starts the capture without saving anything, as when the app ends between taking the photo and
  // storing it.
  await first.runner.gate.canSaveAnswersOnPhone();
  await first.device.advanceTime(60);
  const next = open();
  // With a media item, the execution counts as begun although its status is still PENDENTE. The
  // earlier attempt is then taken over with its own time, not that of this visit.
  next.runner.store.dispatch({ type: 'localMediaRead', items: [{} as MediaIndexItem] });
  expect(await next.runner.gate.finishStartPositionCapture()).toMatchObject({ tentativa_em: STARTED_AT });
  await answer(next, 'Ana');
  expect(next.device.requests).toEqual([]);
});

test('with location off, keeps a camera photo over a restart, and stores it after location is on', async () => {
  const isOff = { isSwitchedOn: false, isPermitted: true };
  const first = open();
  first.device.state = isOff;
  const name = `tovalin-camera-${crypto.randomUUID()}.jpg`;
  const file = new File(['photo'], name, { type: 'image/jpeg' });
  await first.runner.media.saveFiles(question('who'), [{ id: 'f', kind: 'FOTO', file }]);
  expect(captures).toMatchObject([{ capture_name: name }]);

  const next = open();
  next.device.state = isOff;
  await next.runner.phoneMedia.refreshMedia({ recover: true });
  expect(photos).toEqual([]);
  // The waiting photo doesn't count as the start until it is stored, so the worker can still
  // retry.
  expect(next.runner.store.getState().positions.block).toMatchObject({ canRevalidate: true });

  next.device.state = { isSwitchedOn: true, isPermitted: true };
  await next.runner.revalidatePosition({ requestPermission: true });
  await next.device.advanceTime();
  await next.device.find();
  expect(photos).toMatchObject([{ name }]);
  expect(position).toMatchObject({ latitude: -19.9 });
  expect(next.runner.store.getState().status).toBe('EM_ANDAMENTO');
});

// Such an execution starts on the server without a position, so the gate asks for no location
// check.
test('with location off, still queues a photo of an execution that was created on this phone', async () => {
  const { runner, device, queue } = open({ _localfirst: undefined, _offline_created: true });
  device.state = { isSwitchedOn: false, isPermitted: true };
  const file = new File(['photo'], 'foto.jpg', { type: 'image/jpeg' });
  await runner.media.saveFiles(question('who'), [{ id: 'f', kind: 'FOTO', file }]);
  expect([...queue.keys()]).toEqual(['f']);
});

// The photo isn't refused but queued with the mark `awaitsStart`, which is removed once the
// location check succeeds.
test('with location off, holds back the upload of a planned execution’s photo until location is on', async () => {
  const { runner, device, queue } = open({ _localfirst: undefined });
  device.state = { isSwitchedOn: false, isPermitted: true };
  const file = new File(['photo'], 'foto.jpg', { type: 'image/jpeg' });
  await runner.media.saveFiles(question('who'), [{ id: 'f', kind: 'FOTO', file }]);
  expect(queue.get('f')?.awaitsStart).toBe(true);

  runner.store.dispatch({ type: 'queueRead', items: [...queue.values()] });
  device.state = { isSwitchedOn: true, isPermitted: true };
  await runner.revalidatePosition({ requestPermission: true });
  await vi.waitFor(() => expect(queue.get('f')?.awaitsStart).toBeUndefined());
});

test('sends the first photo of a planned execution even if the device can’t store it for later', async () => {
  const { runner, deps, queue } = open({ _localfirst: undefined });
  // Taken before the method is replaced, as the replacement still calls it for evidence without
  // the mark.
  const { enqueueEvidence } = deps.evidence;
  deps.evidence.enqueueEvidence = async (evidence, blob) => {
    if (evidence.awaitsStart) throw new Error('full');
    return enqueueEvidence(evidence, blob);
  };
  const file = new File(['photo'], 'foto.jpg', { type: 'image/jpeg' });
  await runner.media.saveFiles(question('who'), [{ id: 'f', kind: 'FOTO', file }]);
  expect([...queue.keys()]).toEqual(['f']);
});

// Unlike a timeout, this failure blocks: the gate doesn't record it, so the second visit finds no
// position to store either.
test('records no start position while the worker has switched location off', async () => {
  const first = open();
  await answer(first, 'Ana');
  first.device.state = { isSwitchedOn: false, isPermitted: true };
  await first.device.fail(2);
  await answer(open(BEGUN), 'Ana e Bia');
  expect(position).toBeNull();
});

// BEGUN has no `iniciado_em`, so the missing start is recorded as a TIMEOUT and saving goes on.
// The second case has `iniciado_em` without `_localfirst_started`, which the gate takes as a start
// elsewhere: nothing is recorded and a block is set.
test.each([
  ['on this phone, by a former version', BEGUN, 'TIMEOUT'],
  ['in a browser', { status: 'EM_ANDAMENTO', iniciado_em: STARTED_AT } as const, undefined],
])('blocks an execution without start position only if started elsewhere: %s', async (_, execution, code) => {
  const visit = open(execution);
  await answer(visit, 'Ana');
  expect(position?.codigo_erro).toBe(code);
  expect(visit.runner.store.getState().positions.block === null).toBe(code !== undefined);
});
