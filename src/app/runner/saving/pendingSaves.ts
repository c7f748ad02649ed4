/**
 * Before the screen is left: waits for all saves under way, and fails with the first failure among them, else with
 * one from before that was never made good. `readFailures` is asked after the wait, as it may have settled some.
 */
export async function awaitPendingSaves(
  running: Iterable<Promise<unknown>>,
  readFailures: () => ReadonlyMap<string, unknown>,
): Promise<void> {
  const results = await Promise.allSettled(running);
  const failed = results.find((result) => result.status === 'rejected');
  if (failed) throw failed.reason;
  for (const failure of readFailures().values()) throw failure;
}
