/**
 * Refuses every request and shell call of a short day, once or for an hour, in every way that makes sense. New ones are
 * included automatically. The test files share the scenarios, to run in parallel.
 */
import { afterAll, afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { startTestServer } from '../../standins/backend/testing/testServer';
import type { BuildSwitches } from '../phone/program';
import type { Intercept } from '../phone/simulatedPhone';
import { findUploadFault } from './findUploadFault';
import { PLANNER_ACTIONS } from './plannerActions';
import { buildRefusalCases, type RefusalCase, RefusalInjector, refuseWith } from './refusals';
import {
  answered,
  created,
  downloaded,
  downloadedAndMoved,
  downloadedWithoutMedia,
  planned,
  type Steps,
  started,
} from './scenarios';
import { MINUTE, type Phase, type PlannerAction, SimulatedShift } from './simulatedShift';

/**
 * A name stands for steps and a build together: `packaged` and `reconciled` share their steps and
 * differ only through `OTHER_BUILDS`. The values are functions of a shift, so each test builds its
 * own scenario.
 */
const SCENARIOS = {
  downloaded,
  created,
  planned,
  answered,
  prepared: downloadedAndMoved,
  packaged: downloadedWithoutMedia,
  reconciled: downloadedWithoutMedia,
  started,
};
type ScenarioName = keyof typeof SCENARIOS;

/** Scenarios in builds with other settings, whose protocols the normal build doesn't contain. */
export const OTHER_BUILDS: Partial<Record<ScenarioName, BuildSwitches>> = {
  prepared: { WORK_PACKAGE_ENABLED: false },
  packaged: { DB_FIRST_ENABLED: false, MEDIA_ENABLED: false },
  reconciled: { DB_FIRST_ENABLED: false, MEDIA_ENABLED: false, RECONCILIATION_ENABLED: true },
  started: {
    LOCAL_FIRST_ENABLED: false,
    WORK_PACKAGE_ENABLED: false,
    DB_FIRST_ENABLED: false,
    MEDIA_ENABLED: false,
    START2_ENABLED: true,
  },
};

/** Refusals that have caused lost work before, and are tested in every run. */
const REGRESSIONS: RefusalCase<ScenarioName>[] = [
  ['downloaded', 'field', 'commitMedia', 'the end of the app right after', 'once'],
  ['downloaded', 'evening', 'POST /execucoes/*/sincronizacao-local/db-first', 403, 'once'],
  ['downloaded', 'evening', 'POST /execucoes/*/sincronizacao-local/db-first', '409 without a code', 'once'],
  ['prepared', 'morning', 'GET /execucoes/*/sincronizacao-local/preparacao', 503, 'once'],
  ['prepared', 'field', 'commitMedia', 'the end of the app right after', 'once'],
  [
    'prepared',
    'evening',
    'POST /execucoes/*/sincronizacao-local/db-first',
    'a response that gets lost',
    'once',
  ],
  ['packaged', 'evening', 'POST /execucoes/*/sincronizacao-local', 'a response that gets lost', 'once'],
  ['reconciled', 'evening', 'POST /execucoes/*/sincronizacao-local', 'a response that gets lost', 'once'],
  ['started', 'field', 'commitTransaction', 'the end of the app right after', 'once'],
  ['started', 'field', 'POST /execucoes/*/respostas', 'a response that gets lost', 'once'],
  ['started', 'evening', 'PUT /execucoes/*/respostas/*', 'a response that gets lost', 'once'],
  ['created', 'field', 'POST /execucoes', 422, 'once'],
  ['created', 'evening', 'POST /execucoes/*/respostas', 404, 'once'],
  ['created', 'evening', 'GET /execucoes/*/estrutura', 403, 'once'],
  ['created', 'evening', 'POST /execucoes/*/finalizar', 422, 'for an hour'],
  ['created', 'evening', 'POST /execucoes/*/respostas', '404 without a code', 'for an hour'],
  ['answered', 'morning', 'POST /auth/offline-authorization/challenge', 403, 'once'],
  ['answered', 'evening', 'POST /execucoes/*/respostas', 412, 'once'],
  ['answered', 'evening', 'PUT /execucoes/*/respostas/*', 422, 'for an hour'],
];

/**
 * Any other value, or none, limits the run to `REGRESSIONS` and the changes that `isPlayed` lets
 * through.
 */
const isFullMatrix = process.env.WORKDAY_REFUSALS === 'all';
/**
 * Starts while the module loads, so importing it waits for the server. All shifts created here
 * share it.
 */
export const server = await startTestServer({ atEnd: afterAll, serverId: 'tovalin-prod', isSparing: true });

/**
 * Takes back what the constructor of `SimulatedPhone` replaces: the clock, globals such as
 * `fetch`, and the spies on `crypto.subtle` and the console.
 */
function resetMocks() {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  // `restoreAllMocks` alone would keep each simulated phone in memory until the run ends
  vi.resetAllMocks();
  vi.restoreAllMocks();
}
afterEach(resetMocks);

/**
 * Runs the steps one after another in the order in which the object lists them.
 */
async function runSteps(steps: Steps): Promise<void> {
  for (const act of Object.values(steps)) await act();
}

/**
 * Plays each scenario once without refusing anything and notes what is asked in which phase. The
 * cases are built from these notes, which is how a new request gets its tests.
 */
async function listAllCases(scenarios: ScenarioName[]): Promise<RefusalCase<ScenarioName>[]> {
  const cells: RefusalCase<ScenarioName>[] = [];
  for (const scenario of scenarios) {
    const asked = new Set<string>();
    // Uses `shift` before its declaration. This works because nothing is asked until the scenario
    // plays; a question from the constructor would throw a ReferenceError.
    const intercept: Intercept = (question, ask) => {
      // The set keeps one entry per phase and question, however often it is asked.
      asked.add(`${shift.phase}: ${question}`);
      return ask();
    };
    const shift = new SimulatedShift(server, intercept, OTHER_BUILDS[scenario]);
    await shift.playScenario(SCENARIOS[scenario](shift));
    // Needed here because this runs before any test, where `afterEach` doesn't help; the next
    // phone would otherwise be built on the mocks of the last.
    resetMocks();
    for (const entry of asked) {
      // `evening: POST /execucoes` becomes `evening` and `POST /execucoes`. A question that
      // contained a colon and a space itself would be cut off.
      const [phase, question] = entry.split(': ') as [Phase, string];
      cells.push(...buildRefusalCases(scenario, phase, question));
    }
  }
  return cells;
}

/** Changes by a planner while the worker is offline. `refused` is what the server won't accept afterwards. */
const PLANNER_CHANGES: [
  what: keyof typeof PLANNER_ACTIONS,
  scenario: ScenarioName,
  refused: 'nothing' | 'everything' | string[],
][] = [
  ['removes a question', 'downloaded', 'nothing'],
  ['deactivates the form', 'downloaded', 'nothing'],
  ['deactivates the target', 'downloaded', 'nothing'],
  ['removes the permission to see the routine', 'downloaded', 'nothing'],
  ['reassigns the execution', 'downloaded', 'everything'],
  ['cancels the execution', 'downloaded', 'everything'],
  ['deletes the execution', 'downloaded', 'everything'],
  ['answers the same question', 'packaged', 'everything'],
  ['reassigns the execution', 'packaged', 'everything'],
  ['cancels the execution', 'packaged', 'everything'],
  ['deletes the execution', 'packaged', 'everything'],
  ['reassigns the execution', 'reconciled', 'everything'],
  ['cancels the execution', 'reconciled', 'everything'],
  ['deletes the execution', 'reconciled', 'everything'],
  ['removes a question', 'created', ['O que falta? Reposição']],
  ['adds a required question', 'created', ['Tudo em ordem', 'finished at -23.5, -46.6', 'FINALIZADA']],
  ['deactivates the form', 'created', 'everything'],
  ['deactivates the target', 'created', 'everything'],
  ['reassigns the execution', 'created', 'nothing'],
  ['cancels the execution', 'created', 'everything'],
  ['deletes the execution', 'created', 'everything'],
  ['deactivates the form', 'planned', 'everything'],
  ['deactivates the target', 'planned', 'everything'],
  ['deactivates the colleague', 'planned', 'everything'],
  ['reassigns the execution for a while', 'prepared', 'nothing'],
  ['answers another question', 'prepared', 'nothing'],
  ['removes a question', 'answered', 'nothing'],
  ['reassigns the execution', 'answered', 'nothing'],
  ['cancels the execution', 'answered', 'everything'],
  ['deletes the execution', 'answered', 'everything'],
  ['answers another question', 'started', 'nothing'],
  ['cancels the execution', 'started', 'everything'],
];

const UPLOAD = 'POST /midias/upload';
/**
 * Compared as a whole, so it doesn't match the longer path that ends in `/db-first`.
 */
const FORMER_UPLOAD = 'POST /execucoes/*/sincronizacao-local';

/** Server outages. So many `minutes` after the end, and a new sign-in, the server must hold everything. */
const OUTAGES: [scenario: ScenarioName, status: 500 | 503, refused: string, minutes: number][] = [
  ['created', 500, 'POST', 15],
  ['answered', 500, 'POST', 15],
  ['created', 503, UPLOAD, 6],
];

/** Updates to the build of another scenario, which end the app before the response to the first such request. */
const UPDATES: [before: ScenarioName, phase: Phase, request: string, after: ScenarioName][] = [
  ['downloaded', 'morning', 'POST /execucoes/*/sincronizacao-local/db-first', 'packaged'],
  ['packaged', 'evening', FORMER_UPLOAD, 'downloaded'],
];

/**
 * Callers must await this: with the full matrix, the scenarios are played first to find the cases,
 * and `test.each` needs them all when it registers the tests.
 */
export async function playRefusals(...scenarios: ScenarioName[]): Promise<void> {
  const cells = isFullMatrix
    ? await listAllCases(scenarios)
    : REGRESSIONS.filter(([scenario]) => scenarios.includes(scenario));
  test.each(cells)('sends the %s execution despite a failure in the %s (%s: %s, %s)', async (...cell) => {
    const [name, , question, refusal, span] = cell;
    const refusalInjector = new RefusalInjector(cell);
    const intercept: Intercept = (...asked) => refusalInjector.intercept(shift, ...asked);
    const shift = new SimulatedShift(server, intercept, OTHER_BUILDS[name]);
    const scenario = SCENARIOS[name](shift);
    await shift.playScenario(scenario, { isLong: span === 'for an hour' });
    // Guards against a case that no longer matches anything the app asks. Without this line, it
    // would pass without having tested a refusal.
    expect(refusalInjector.hasRefused).toBe(true);
    // only a conflict over changed answers is final: somebody else has changed them, too
    const isFinal =
      /^409/.test(`${refusal}`) &&
      ((name !== 'created' && /^P.*\/respostas/.test(question)) || question === FORMER_UPLOAD);
    // After a final conflict all the work may be missing, but the phone must then show the
    // reasons.
    expect(await findUploadFault(shift, scenario, isFinal ? scenario.work : [])).toBeNull();
  });

  // without the full matrix, only changes that have caused lost work before, and one execution for a colleague
  const isPlayed = (what: string, scenario: ScenarioName) =>
    isFullMatrix ||
    scenario === 'created' ||
    scenario in OTHER_BUILDS ||
    what === 'removes the permission to see the routine' ||
    what === 'deactivates the colleague';
  // For example, `reassigns the execution` is played in each run for `created`, but for `answered`
  // only with the full matrix.
  const changes = PLANNER_CHANGES.filter(
    ([what, scenario]) => scenarios.includes(scenario) && isPlayed(what, scenario),
  );
  // In the title, each `%s` takes the next value in order, while `$2` picks the third one by its
  // index.
  test.each(changes)('a planner %s: $2 of the %s execution may be refused', async (what, name, refused) => {
    const plannerAction: PlannerAction = PLANNER_ACTIONS[what];
    const shift = new SimulatedShift(server, (_, ask) => ask(), OTHER_BUILDS[name]);
    // Registered before the scenario plays, so that the change is undone even if the test fails.
    // When it passes, `undo` runs twice and must tolerate that.
    onTestFinished(() => void plannerAction.undo?.(shift));
    const scenario = SCENARIOS[name](shift);
    // Lists the pieces that may be missing, not pieces that must be. With `removes a question` for
    // `created`, only `O que falta? Reposição` may be absent.
    const lost = refused === 'everything' ? scenario.work : refused === 'nothing' ? [] : refused;
    await shift.playScenario(scenario, plannerAction);
    expect(await findUploadFault(shift, scenario, lost)).toBeNull();
    if (!plannerAction.undo) return;
    // The phone must have kept the refused work. For `deactivates the form` with `created`, the
    // first check lets everything be missing; after the undo and another sync, nothing may be.
    await plannerAction.undo(shift);
    await shift.triggerAllSyncs();
    expect(await findUploadFault(shift, scenario)).toBeNull();
  });

  // A file with neither scenario gets no test from this group.
  const discardable = scenarios.filter((name) => name === 'created' || name === 'answered');
  test.each(discardable)(
    'sends the whole %s execution although the worker discards another one',
    async (name) => {
      const shift = new SimulatedShift(server, (_, ask) => ask());
      const other = SCENARIOS[name](shift);
      const scenario = SCENARIOS[name](shift);
      // Planned ahead of the scenario that is played, because the deletion below picks the first
      // key of the map. If the server holds no execution, the empty key deletes nothing.
      await other.plan?.();
      // Interleaves both executions: the other one is begun first and discarded only after the
      // whole work on the kept one. The afternoon steps move into the field phase to allow this,
      // so `afternoon` must be empty or they would run twice.
      await shift.playScenario(
        {
          ...scenario,
          morning: { ...scenario.morning, 'prepares another one': () => runSteps(other.morning) },
          field: {
            'begins another one': () => runSteps(other.field),
            ...scenario.field,
            ...scenario.afternoon,
            'discards the other one': async () => other.discard?.(),
          },
          afternoon: {},
        },
        // a planner deletes the other one, if the server has it
        { early: ({ portal: { execucoes } }) => execucoes.delete([...execucoes.keys()][0] ?? '') },
      );
      // Fails as well if the discarded execution is still on the server beside the other, since
      // only one may exist.
      expect(await findUploadFault(shift, scenario)).toBeNull();
    },
  );

  // The updates lead from `downloaded` to `packaged` and back. Tying them to one name keeps the
  // file of `downloaded` from playing them, too.
  const updates = scenarios.includes('packaged') ? UPDATES : [];
  test.each(updates)('sends the %s execution after an update in the %s (%s)', async (...update) => {
    const [before, phase, request, after] = update;
    let isUpdated = false;
    const intercept: Intercept = async (question, ask) => {
      // Asks first, so the server has handled the request by the time the app ends. The phone
      // withholds the response from a killed app.
      const response = await ask();
      // Happens only once; the updated app may send the same request again and must get its
      // answer.
      if (!isUpdated && shift.phase === phase && question === request) {
        isUpdated = true;
        // Set before the app ends, as switches take effect at the next start. `downloaded` has no
        // entry and gets the default build.
        shift.phone.switches = OTHER_BUILDS[after] ?? {};
        // Not awaited, because this promise never settles and would block the intercept for good.
        void shift.phone.killApp();
      }
      return response;
    };
    const shift = new SimulatedShift(server, intercept, OTHER_BUILDS[before]);
    const scenario = SCENARIOS[before](shift);
    await shift.playScenario(scenario);
    expect(isUpdated).toBe(true);
    expect(await findUploadFault(shift, scenario)).toBeNull();
    // The update must not leave a refusal behind that the worker would have to read.
    expect(await scenario.readRefused()).toEqual([]);
  });

  const outages = OUTAGES.filter(([scenario]) => scenarios.includes(scenario));
  // The title takes the minutes by index (`$3`), then the status and the refused prefix in order.
  test.each(outages)('sends the %s execution $3 minutes after an outage (%i for %s)', async (...outage) => {
    const [name, status, refused, minutes] = outage;
    let isOutage = false;
    let uploads = 0;
    const shift = new SimulatedShift(server, (question, ask) => {
      // Counts the attempts, including those that are refused.
      if (question === UPLOAD) uploads += 1;
      // `refused` is a prefix: `POST` blocks all such requests while reads still succeed, and
      // `UPLOAD` blocks only the files.
      return isOutage && question.startsWith(refused) ? refuseWith(status) : ask();
    });
    const scenario = SCENARIOS[name](shift);
    // The outage begins with the `early` hook and outlasts the scenario.
    const early = () => {
      isOutage = true;
    };
    await shift.playScenario(scenario, { early });
    // 45 runs of 4 minutes are three hours of outage.
    for (let run = 0; run < 45; run += 1) {
      // Read again in each run, because a restart of the app replaces `app` and its stores. A lost
      // session fails the test at once.
      const { SessionStore } = shift.phone.app;
      // the program stores the session again at each renewal of its token
      SessionStore.set(SessionStore.get() ?? expect.fail());
      await shift.passTime(4 * MINUTE);
    }
    // Retries must become rarer: 50 uploads in three hours would be one every 3.6 minutes.
    expect(uploads).toBeLessThan(50);
    isOutage = false;
    // Signs out after the outage is over, so that the work must survive a new sign-in as well.
    shift.phone.app.SessionStore.clear();
    await shift.openAppAndSignIn();
    // Passes the time in steps of 3 minutes: five for 15 minutes, two for 6. `minutes` should be a
    // multiple of 3, or more time passes than stated.
    for (let passed = 0; passed < minutes; passed += 3) await shift.passTime(3 * MINUTE);
    expect(await findUploadFault(shift, scenario)).toBeNull();
  });
}
