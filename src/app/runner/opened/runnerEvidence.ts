import { evidenceContext } from '../../../offline/evidence/evidenceContext';
import { withAnswerLock, withDirectUploadLock } from '../../../offline/evidence/evidenceLocks';
import {
  enqueueEvidence,
  executionEvidence,
  executionRemovals,
  finalizeWithEvidence,
  removeEvidence,
  removeSentSignature,
  removeUnqueued,
  retryEvidence,
  waitEvidence,
} from '../../../offline/evidence/evidenceQueue';

/** Functions of the evidence queue that the runner uses. */
export const runnerEvidence = {
  evidenceContext,
  withAnswerLock,
  withDirectUploadLock,
  executionEvidence,
  executionRemovals,
  enqueueEvidence,
  removeEvidence,
  removeSentSignature,
  removeUnqueued,
  retryEvidence,
  waitEvidence,
  finalizeWithEvidence,
};

export type RunnerEvidence = typeof runnerEvidence;
