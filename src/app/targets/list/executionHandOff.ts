/**
 * Whoever creates an execution and misses its target is sent here, registers it, and goes back to where they were.
 * What they had filled in travels along in the navigation state.
 */
import { hasMembers, isRecord } from '../../../text/data/records';

export const CREATION_PAGE = '/execucoes/nova/individual';

/** By this the targets' screens know such a visit. */
export const HAND_OFF = {
  createTargetForExecution: true,
  source: 'execution-individual-target-create',
  returnTo: CREATION_PAGE,
};

const CARRIED = [
  'formId',
  'scheduledDate',
  'scheduledTime',
  'selectedTarget',
  'executorId',
  'creationReturnTo',
] as const;

export type CarriedFields = Partial<Record<(typeof CARRIED)[number], unknown>>;

/** The fields of a visit from the creation page; null for any other visit. */
export function readExecutionHandOff(state: unknown): CarriedFields | null {
  const isHandOff = isRecord(state) && hasMembers(state, HAND_OFF) && Boolean(state.formId);
  return isHandOff ? Object.fromEntries(CARRIED.map((field) => [field, state[field]])) : null;
}

/** The way back, with the new target or without one. */
export function handOffReturn(carried: CarriedFields, createdTargetId?: string) {
  const outcome = createdTargetId
    ? { source: 'target-created-for-execution', createdTargetId }
    : { source: 'target-create-canceled' };
  return { path: CREATION_PAGE, options: { replace: true, state: { ...carried, ...outcome } } };
}
