import { beforeEach, test, vi } from 'vitest';
import { stubBrowser } from '../src/client/testBrowser';
import { Workday } from './workday';

/** Run with `WORKDAY_STEPS=10000` for longer days, and with `WORKDAY_SEEDS=a,b` for other ones. */
const { WORKDAY_STEPS = '150', WORKDAY_SEEDS = 'Monday,Tuesday,Wednesday' } = process.env;
const steps = Number(WORKDAY_STEPS);

// the server's ids come from the seeded random numbers, too
vi.mock(import('node:crypto'), async (original) => ({
  ...(await original()),
  randomUUID: () => crypto.randomUUID(),
}));

beforeEach(() => {
  stubBrowser();
  // disables the intervals of killed apps, which would report that they hang
  vi.stubGlobal('setInterval', () => 0);
});

test.each(WORKDAY_SEEDS.split(','))(
  'everything that workers enter reaches the server in spite of random failures (simulated day: %s)',
  async (seed) => {
    const day = await Workday.start(seed);
    try {
      await day.playSteps(steps);
      await day.finishAndVerify();
    } catch (fault) {
      throw new Error(`${fault}\nBefore that:\n${day.eventLog.join('\n')}`, { cause: fault });
    }
  },
  60_000 + steps * 100,
);
