/*
 * Takes one cancelled execution through the status check with hand-made dependencies, and counts
 * the requests to the server and the conflicts noted on the phone. While the simulated lock makes
 * noting fail, the status is forgotten, so the next check requests it again. Once the conflict is
 * noted, the kept status ends the requests.
 */
import { expect, test } from 'vitest';
import { CodedError } from '../../text/data/codedErrors';
import { identity, uuid } from '../localFirst/testWork';
import type { RemovedExecutionStatus } from '../transports/packageTransports';
import type { PackageDeps } from './coordinator';
import { RemovedExecutions } from './removedExecutions';
import type { WorkPackageStore } from './workPackageStore';

test('asks the server about a cancelled execution until the phone has recorded the cancellation', async () => {
  const id = uuid(100);
  let questions = 0;
  let isLocked = true;
  const noted: string[] = [];
  // One object for all calls, as the status requests are kept by vault session: a new object each
  // time would share nothing.
  const vaultSession = { isCurrent: () => true, transaction: async () => 'grant' };
  const deps = {
    supported: () => true,
    connected: () => true,
    vaultSession: () => vaultSession,
    async probeRemovedExecutionStatus(): Promise<RemovedExecutionStatus> {
      questions += 1;
      return 'CANCELADA';
    },
    executions: {
      retirePristine: async () => false,
      async markPackageConflict(_: unknown, executionId: string, code: string) {
        if (isLocked) throw new CodedError('OFFLINE_SCOPE_LOCKED');
        noted.push(`${executionId} ${code}`);
        return true;
      },
    },
    removeFromLists: async () => {},
  };
  const store = { recordExecutionEnd: async () => ({ changed: true, retired: false }) };
  const removed = new RemovedExecutions(
    deps as unknown as PackageDeps,
    store as Partial<WorkPackageStore> as WorkPackageStore,
    () => {},
  );
  const ask = () => removed.reconcileRemovedConflictsOnline(identity, [id]);

  // Both calls share one request, and both report the end although storing it fails.
  expect(await Promise.all([ask(), ask()])).toMatchObject([{ endedIds: [id] }, { endedIds: [id] }]);
  expect([questions, noted]).toEqual([1, []]);
  isLocked = false;
  await ask();
  // CANCELADA is now kept as found, so this call requests nothing.
  await ask();
  expect([questions, noted]).toEqual([2, [`${id} LOCALFIRST_EXECUTION_CANCELLED`]]);
});
