/*
 * Gathers functions of the evidence modules in one plain object that is injected into the runner.
 * Single functions, such as `evidenceContext`, can thus be exchanged by spreading the object,
 * without touching the modules.
 */
import { evidenceContext } from '../../../offline/evidence/evidenceContext';
import { withAnswerLock, withDirectUploadLock } from '../../../offline/evidence/evidenceLocks';
import {
  enqueueEvidence,
  executionEvidence,
  finalizeWithEvidence,
  listExecutionRemovals,
  removeEvidence,
  removeSentSignature,
  removeUnqueuedEvidence,
  retryEvidence,
  waitEvidence,
} from '../../../offline/evidence/evidenceQueue';

/** Functions of the evidence queue that the runner uses. */
export const runnerEvidence = {
  evidenceContext,
  withAnswerLock,
  withDirectUploadLock,
  executionEvidence,
  executionRemovals: listExecutionRemovals,
  enqueueEvidence,
  removeEvidence,
  removeSentSignature,
  removeUnqueued: removeUnqueuedEvidence,
  retryEvidence,
  waitEvidence,
  finalizeWithEvidence,
};

/**
 * Derived from the object, so a replacement must offer the same functions.
 */
export type RunnerEvidence = typeof runnerEvidence;
