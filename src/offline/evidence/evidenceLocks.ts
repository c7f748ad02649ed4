/**
 * What has to happen one after the other, also between tabs. Whoever needs two of these takes them in the order in
 * which they stand here.
 */
import type { EvidenceContext } from '../../client/apiClient';
import { runExclusiveByName, runUnlessLockedByName } from '../../client/exclusive';
import { evidenceContext } from './evidenceContext';

type Task<Result> = () => Promise<Result>;

/** A finish either sees a new photo and refuses, or is over before the photo is stored. */
export function withFinalizeLock<Result>(
  { environment, tenant, user }: EvidenceContext,
  executionId: string,
  task: Task<Result>,
): Promise<Result> {
  const name = JSON.stringify([environment, tenant, user, executionId]);
  return runExclusiveByName(`tovalin-evidence-finalize:${name}`, task);
}

/** For a finish, and for what screens send themselves: neither waits for the queue, whose files may take very long. */
export function withDirectUploadLock<Result>(task: Task<Result>): Promise<Result> {
  return runExclusiveByName('tovalin-evidence-direct', task);
}

/** For the queue: one tab sends at a time. Nothing, and no result, while another one does. */
export function withFreeQueueLock<Result>(task: Task<Result>): Promise<Result | undefined> {
  return runUnlessLockedByName('tovalin-evidence-upload', task);
}

/** For all that may create the answer of a question: the server would keep two. */
export function withAnswerLock<Result>(
  executionId: string,
  questionId: string,
  task: Task<Result>,
): Promise<Result> {
  const name = JSON.stringify([evidenceContext(), executionId, questionId]);
  return runExclusiveByName(`tovalin-answer:${name}`, task);
}
