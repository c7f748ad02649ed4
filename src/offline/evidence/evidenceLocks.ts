/**
 * Locks that also work between tabs. Code that needs several takes them in the order of this file, which avoids
 * deadlocks.
 */
import type { EvidenceContext } from '../../client/apiClient';
import { runExclusiveByName, runUnlessLocked } from '../../client/exclusive';
import { evidenceContext } from './evidenceContext';

type Task<Result> = () => Promise<Result>;

/**
 * Lock for finishing an execution and for adding evidence to it, so that a finish never misses a photo that is just
 * being stored.
 */
export function withFinalizeLock<Result>(
  { environment, tenant, user }: EvidenceContext,
  executionId: string,
  task: Task<Result>,
): Promise<Result> {
  const name = JSON.stringify([environment, tenant, user, executionId]);
  return runExclusiveByName(`tovalin-evidence-finalize:${name}`, task);
}

/**
 * Lock for finishing, and for uploads that a screen makes without the queue. The queue has its own lock, as its files
 * may take very long.
 */
export function withDirectUploadLock<Result>(task: Task<Result>): Promise<Result> {
  return runExclusiveByName('tovalin-evidence-direct', task);
}

/**
 * Lock for the upload queue, so that only one tab uploads at a time. Returns undefined at once if another tab has the
 * lock.
 */
export function withUploadQueueLockIfFree<Result>(task: Task<Result>): Promise<Result | undefined> {
  return runUnlessLocked('tovalin-evidence-upload', task);
}

/** Lock for every request that may create the answer to a question: two at the same time would create two answers. */
export function withAnswerLock<Result>(
  executionId: string,
  questionId: string,
  task: Task<Result>,
): Promise<Result> {
  const name = JSON.stringify([evidenceContext(), executionId, questionId]);
  return runExclusiveByName(`tovalin-answer:${name}`, task);
}
