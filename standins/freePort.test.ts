/*
 * Checks `findFreePort` against a real listener: the server takes a port that the system picks,
 * and the search must then end above it.
 */
import { createServer } from 'node:net';
import { expect, it, onTestFinished } from 'vitest';
import { findFreePort } from './freePort';

it('finds another free port if a program already uses the requested one', async () => {
  const other = createServer();
  onTestFinished(() => void other.close());
  const port = await new Promise<number>((resolve) => {
    other.listen(0, '127.0.0.1', () => resolve((other.address() as { port: number }).port));
  });
  expect(await findFreePort(port)).toBeGreaterThan(port);
});
