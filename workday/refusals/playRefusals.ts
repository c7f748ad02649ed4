/**
 * Refuses every request and shell call of a short day, once or for an hour, in every way that makes sense. New ones are
 * included automatically. The test files share the scenarios, to run in parallel.
 */
import { afterAll, afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { startTestServer } from '../../standins/backend/testing/testServer';
import { OFFICE } from './office';
import { type Cell, cellsOf, refuseWith, Trouble } from './refusals';
import { answered, created, downloaded, planned } from './scenarios';
import { MINUTE, type OfficeWork, type Phase, Shift } from './shift';
import { faultOf } from './verdict';

const SCENARIOS = { downloaded, created, planned, answered };
type ScenarioName = keyof typeof SCENARIOS;

/** Refusals that have caused lost work before, and are tested in every run. */
const EVERY_TIME: Cell<ScenarioName>[] = [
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
  // `restoreAllMocks` alone would keep each simulated phone in memory until the run ends
  vi.resetAllMocks();
  vi.restoreAllMocks();
}
afterEach(endDay);

async function everyCell(scenarios: ScenarioName[]): Promise<Cell<ScenarioName>[]> {
  const cells: Cell<ScenarioName>[] = [];
  for (const scenario of scenarios) {
    const asked = new Set<string>();
    const shift = new Shift(server, (question, ask) => {
      asked.add(`${shift.phase}: ${question}`);
      return ask();
    });
    await shift.play(SCENARIOS[scenario](shift));
    endDay();
    for (const entry of asked) {
      const [phase, question] = entry.split(': ') as [Phase, string];
      cells.push(...cellsOf(scenario, phase, question));
    }
  }
  return cells;
}

/** Changes by a planner while the worker is offline. `refused` is what the server won't accept afterwards. */
const CHANGES: [what: keyof typeof OFFICE, scenario: ScenarioName, refused: 'nothing' | 'all' | string[]][] =
  [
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

/** Server outages. So many `minutes` after the end, and a new sign-in, the server must hold everything. */
const NIGHTS: [scenario: ScenarioName, status: 500 | 503, refused: string, minutes: number][] = [
  ['created', 500, 'POST', 15],
  ['answered', 500, 'POST', 15],
  ['created', 503, UPLOAD, 6],
];

export async function playRefusals(...scenarios: ScenarioName[]): Promise<void> {
  const cells = isWhole
    ? await everyCell(scenarios)
    : EVERY_TIME.filter(([scenario]) => scenarios.includes(scenario));
  test.each(cells)('%s, %s: %s meets %s %s', async (...cell) => {
    const [name, , question, refusal, span] = cell;
    const trouble = new Trouble(cell);
    const shift: Shift = new Shift(server, (...asked) => trouble.meet(shift, ...asked));
    const scenario = SCENARIOS[name](shift);
    await shift.play(scenario, { isLong: span === 'for an hour' });
    expect(trouble.hasCome).toBe(true);
    // only a conflict over a changed answer is final: somebody else has changed it, too
    const isFinal = name === 'answered' && /^409/.test(`${refusal}`) && /^P.*\/respostas/.test(question);
    expect(await faultOf(shift, scenario, isFinal ? scenario.work : [])).toBeNull();
  });

  // without the full matrix, only the changes that have caused lost work before
  const isPlayed = (what: string, scenario: ScenarioName) =>
    isWhole || scenario === 'created' || what === 'hides the list of work';
  const changes = CHANGES.filter(
    ([what, scenario]) => scenarios.includes(scenario) && isPlayed(what, scenario),
  );
  test.each(changes)('the office %s: %s', async (what, name, refused) => {
    const office: OfficeWork = OFFICE[what];
    const shift = new Shift(server, (_, ask) => ask());
    onTestFinished(() => void office.undo?.(shift));
    const scenario = SCENARIOS[name](shift);
    const lost = refused === 'all' ? scenario.work : refused === 'nothing' ? [] : refused;
    await shift.play(scenario, office);
    expect(await faultOf(shift, scenario, lost)).toBeNull();
    if (!office.undo) return;
    await office.undo(shift);
    await shift.comeHome();
    expect(await faultOf(shift, scenario)).toBeNull();
  });

  const nights = NIGHTS.filter(([scenario]) => scenarios.includes(scenario));
  test.each(nights)('%s: a night of %i to each %s costs little, and is soon over', async (...night) => {
    const [name, status, refused, minutes] = night;
    let isNight = false;
    let uploads = 0;
    const shift = new Shift(server, (question, ask) => {
      if (question === UPLOAD) uploads += 1;
      return isNight && question.startsWith(refused) ? refuseWith(status) : ask();
    });
    const scenario = SCENARIOS[name](shift);
    const early = () => {
      isNight = true;
    };
    await shift.play(scenario, { early });
    for (let run = 0; run < 45; run += 1) {
      const { SessionStore } = shift.phone.app;
      // the program stores the session again at each renewal of its token
      SessionStore.set(SessionStore.get() ?? expect.fail());
      await shift.goOn(4 * MINUTE);
    }
    expect(uploads).toBeLessThan(50);
    isNight = false;
    shift.phone.app.SessionStore.clear();
    await shift.lookAtPhone();
    for (let passed = 0; passed < minutes; passed += 3) await shift.goOn(3 * MINUTE);
    expect(await faultOf(shift, scenario)).toBeNull();
  });
}
