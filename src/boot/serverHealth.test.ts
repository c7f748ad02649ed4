/*
 * Runs `checkServerHealth` against fake fetch functions, for answers that arrive and for one that
 * never does.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { checkServerHealth } from './serverHealth';
import { PRODUCTION } from './testShell';

afterEach(() => vi.useRealTimers());

const HEALTHY = '{"status":"ok","service":"tovalin-backend"}';

// Padding with spaces leaves valid JSON, so the body of 4,097 characters fails by its length
// alone, one above the limit of 4,096. `null` parses, but has no fields to compare.
test.each([
  [200, HEALTHY, undefined],
  [503, HEALTHY, 'Servidor indisponível.'],
  [200, HEALTHY.padEnd(4_097), 'Resposta de servidor inválida.'],
  [200, '{"status":"ok","service":"another"}', 'Resposta de servidor inválida.'],
  [200, 'null', 'Resposta de servidor inválida.'],
])('for status $0 with the body $1, the health check reports the error $2', async (status, body, failure) => {
  const check = checkServerHealth(PRODUCTION, async () => new Response(body, { status }));
  await (failure ? expect(check).rejects.toThrow(failure) : expect(check).resolves.toBeUndefined());
});

test('the health check fails if the server doesn’t respond within eight seconds', async () => {
  vi.useFakeTimers();
  const silent: typeof fetch = (_, init) =>
    new Promise((_resolve, reject) => {
      // Imitates the real `fetch`, which rejects with the signal's reason. Nothing else settles
      // this promise.
      init?.signal?.addEventListener('abort', () => reject(init.signal?.reason));
    });
  // The expectation is attached before the clock moves, as the rejection would otherwise occur
  // without a handler.
  const check = expect(checkServerHealth(PRODUCTION, silent)).rejects.toThrow(/abort/i);
  await vi.advanceTimersByTimeAsync(8_000);
  await check;
});
