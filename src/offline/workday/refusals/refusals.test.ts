/*
 * Plays a whole working day on each road without trouble and notes which questions the program
 * asks in which phase. Those notes become cells, one for each fitting refusal and span, and each
 * cell plays its road anew with that refusal in the way. A test passes when the verdict at the
 * day's end finds no fault. The first plays run while the module loads, because the table has to
 * be full before the tests are registered from it. The plays share one server, so they must run
 * one after another.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { startTestServer } from '../../../../standins/backend/testing/testServer';
import type { Handset, Meet } from '../phone/handset';
import { CALL_REFUSALS, isRequest, meeting, REQUEST_REFUSALS, type RefusalName, type Span } from './refusals';
import { answered, created, downloaded } from './roads';
import { type Phase, PHASES, Shift } from './shift';
import { faultOf } from './verdict';

const ROADS = { downloaded, created, answered };
type RoadName = keyof typeof ROADS;

const server = await startTestServer(afterAll, 'tovalin-prod');

async function play(name: RoadName, meet: (shift: () => Shift) => Meet, isLong = false): Promise<string | null> {
  // Only these are faked. Other scheduling, such as setImmediate, stays real, so input and output
  // can go on while the clock stands still.
  vi.useFakeTimers({ toFake: ['Date', 'performance', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  // The constructor needs meet before there is a shift, so meet gets a function and may call it
  // only once the constructor is done.
  const shift: Shift = new Shift(server, meet(() => shift), name !== 'answered');
  const road = ROADS[name](shift);
  await shift.takePhone();
  for (const step of road.morning) await shift.persist(step);
  await shift.goOn(60_000);
  shift.phase = 'field';
  await shift.phone.connect(false);
  for (const step of road.field) await shift.persist(step);
  await shift.evening(isLong);
  const fault = await faultOf(shift, road);
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  return fault;
}

interface Cell { road: RoadName; phase: Phase; question: string; refusal: RefusalName; span: Span }
const cells: Cell[] = [];
for (const road of Object.keys(ROADS) as RoadName[]) {
  const seen = new Set<string>();
  const fault = await play(road, (shift) => (question, ask) => { seen.add(`${shift().phase}|${question}`); return ask(); });
  if (fault) throw new Error(fault + JSON.stringify(server.backend.log.entries.filter((e) => (e.status ?? 999) >= 400).slice(-12)));
  for (const entry of seen) {
    const [phase, question] = entry.split('|') as [Phase, string];
    const refusals = Object.keys(isRequest(question) ? REQUEST_REFUSALS : CALL_REFUSALS) as RefusalName[];
    for (const refusal of refusals) for (const span of ['once', 'for an hour'] as const) cells.push({ road, phase, question, refusal, span });
  }
}
console.log(cells.length);

test.each(cells)('$road, $phase: $question meets $refusal $span', async (cell) => {
  const fault = await play(cell.road, (shift) => {
    const meet = meeting(cell, () => shift().phone as Handset);
    // From its phase on, not only in it: a cell for the field (1) still applies in the evening (2)
    // but not in the morning (0).
    return (question, ask) => PHASES.indexOf(shift().phase) >= PHASES.indexOf(cell.phase) ? meet(question, ask) : ask();
  }, cell.span !== 'once');
  expect(fault).toBeNull();
});
