/**
 * Whatever the program asks on a short day is refused: once and for an hour, in each way that makes sense. A new
 * request or call of the shell joins the matrix by itself. Each test file plays some of the roads, side by side with the
 * others.
 */
import { afterAll, afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { startTestServer } from '../../standins/backend/testing/testServer';
import { OFFICE } from './office';
import { type Cell, cellsOf, refuseWith, Trouble } from './refusals';
import { answered, created, downloaded, planned } from './roads';
import { MINUTE, type OfficeWork, type Phase, Shift } from './shift';
import { faultOf } from './verdict';

const ROADS = { downloaded, created, planned, answered };
type RoadName = keyof typeof ROADS;

/** These have cost people their work before. */
const EVERY_TIME: Cell<RoadName>[] = [
  ['downloaded', 'field', 'commitMedia', 'the end of the app right after', 'once'],
  ['downloaded', 'evening', 'POST /execucoes/*/sincronizacao-local/db-first', 403, 'once'],
  ['downloaded', 'evening', 'POST /execucoes/*/sincronizacao-local/db-first', '409 without a code', 'once'],
  ['created', 'field', 'POST /execucoes', 422, 'once'],
  ['created', 'evening', 'POST /execucoes/*/respostas', 404, 'once'],
  ['created', 'evening', 'GET /execucoes/*/estrutura', 403, 'once'],
  ['created', 'evening', 'POST /execucoes/*/finalizar', 422, 'for an hour'],
  ['created', 'evening', 'POST /execucoes/*/respostas', '404 without a code', 'for an hour'],
  ['answered', 'morning', 'POST /auth/offline-authorization/challenge', 403, 'once'],
  ['answered', 'evening', 'POST /execucoes/*/respostas', 412, 'once'],
  ['answered', 'evening', 'PUT /execucoes/*/respostas/*', 422, 'for an hour'],
];

const isWhole = process.env.WORKDAY_REFUSALS === 'all';
const server = await startTestServer({ atEnd: afterAll, serverId: 'tovalin-prod', isSparing: true });

function endDay() {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  // restored alone, each would keep its phone in memory to the end of the run
  vi.resetAllMocks();
  vi.restoreAllMocks();
}
afterEach(endDay);

async function everyCell(roads: RoadName[]): Promise<Cell<RoadName>[]> {
  const cells: Cell<RoadName>[] = [];
  for (const road of roads) {
    const asked = new Set<string>();
    const shift = new Shift(server, (question, ask) => {
      asked.add(`${shift.phase}: ${question}`);
      return ask();
    });
    await shift.play(ROADS[road](shift));
    endDay();
    for (const entry of asked) {
      const [phase, question] = entry.split(': ') as [Phase, string];
      cells.push(...cellsOf(road, phase, question));
    }
  }
  return cells;
}

/** The office changes its mind while the worker is out. `refused` is what the server then has to do without. */
const CHANGES: [what: keyof typeof OFFICE, road: RoadName, refused: 'nothing' | 'all' | string[]][] = [
  ['drops a question', 'downloaded', 'nothing'],
  ['withdraws the form', 'downloaded', 'nothing'],
  ['closes the place', 'downloaded', 'nothing'],
  ['hides the list of work', 'downloaded', 'nothing'],
  ['gives it away', 'downloaded', 'all'],
  ['cancels it', 'downloaded', 'all'],
  ['deletes it', 'downloaded', 'all'],
  ['drops a question', 'created', ['Reposição']],
  ['asks for more', 'created', ['Tudo em ordem', 'FINALIZADA']],
  ['withdraws the form', 'created', 'all'],
  ['closes the place', 'created', 'all'],
  ['gives it away', 'created', 'nothing'],
  ['cancels it', 'created', 'all'],
  ['deletes it', 'created', 'all'],
  ['withdraws the form', 'planned', 'all'],
  ['closes the place', 'planned', 'all'],
  ['lets the colleague go', 'planned', 'all'],
  ['drops a question', 'answered', 'nothing'],
  ['gives it away', 'answered', 'nothing'],
  ['cancels it', 'answered', 'all'],
  ['deletes it', 'answered', 'all'],
];

const UPLOAD = 'POST /midias/upload';

/** The server fails by itself, and has everything so many minutes after it is well again, and the worker signed in. */
const NIGHTS: [road: RoadName, status: 500 | 503, refused: string, minutes: number][] = [
  ['created', 500, 'POST', 15],
  ['answered', 500, 'POST', 15],
  ['created', 503, UPLOAD, 6],
];

export async function playRefusals(...roads: RoadName[]): Promise<void> {
  const cells = isWhole ? await everyCell(roads) : EVERY_TIME.filter(([road]) => roads.includes(road));
  test.each(cells)('%s, %s: %s meets %s %s', async (...cell) => {
    const [name, , question, refusal, span] = cell;
    const trouble = new Trouble(cell);
    const shift: Shift = new Shift(server, (...asked) => trouble.meet(shift, ...asked));
    const road = ROADS[name](shift);
    await shift.play(road, { isLong: span === 'for an hour' });
    expect(trouble.hasCome).toBe(true);
    // only this one is final: it says that somebody else has changed the answer
    const isFinal = name === 'answered' && /^409/.test(`${refusal}`) && /^P.*\/respostas/.test(question);
    expect(await faultOf(shift, road, isFinal ? road.work : [])).toBeNull();
  });

  // these have cost people their work before
  const isPlayed = (what: string, road: RoadName) =>
    isWhole || road === 'created' || what === 'hides the list of work';
  const changes = CHANGES.filter(([what, road]) => roads.includes(road) && isPlayed(what, road));
  test.each(changes)('the office %s: %s', async (what, name, refused) => {
    const office: OfficeWork = OFFICE[what];
    const shift = new Shift(server, (_, ask) => ask());
    onTestFinished(() => void office.undo?.(shift));
    const road = ROADS[name](shift);
    const lost = refused === 'all' ? road.work : refused === 'nothing' ? [] : refused;
    await shift.play(road, office);
    expect(await faultOf(shift, road, lost)).toBeNull();
    if (!office.undo) return;
    await office.undo(shift);
    await shift.comeHome();
    expect(await faultOf(shift, road)).toBeNull();
  });

  const nights = NIGHTS.filter(([road]) => roads.includes(road));
  test.each(nights)('%s: a night of %i to each %s costs little, and is soon over', async (...night) => {
    const [name, status, refused, minutes] = night;
    let isNight = false;
    let uploads = 0;
    const shift = new Shift(server, (question, ask) => {
      if (question === UPLOAD) uploads += 1;
      return isNight && question.startsWith(refused) ? refuseWith(status) : ask();
    });
    const road = ROADS[name](shift);
    const early = () => {
      isNight = true;
    };
    await shift.play(road, { early });
    for (let run = 0; run < 45; run += 1) {
      const { SessionStore } = shift.phone.app;
      // as each renewal does
      SessionStore.set(SessionStore.get() ?? expect.fail());
      await shift.goOn(4 * MINUTE);
    }
    expect(uploads).toBeLessThan(50);
    isNight = false;
    shift.phone.app.SessionStore.clear();
    await shift.lookAtPhone();
    for (let passed = 0; passed < minutes; passed += 3) await shift.goOn(3 * MINUTE);
    expect(await faultOf(shift, road)).toBeNull();
  });
}
