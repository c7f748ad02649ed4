/**
 * Whoever creates an execution and misses its target is sent here, registers it, and steps back to where they were.
 * What they had filled in stands in that entry of the browser's history, whichever way they go back.
 */
import { hasMemberValues, isRecord } from '../../../text/data/records';

export const CREATION_PAGE = '/execucoes/nova/individual';

/** By this the targets' screens know such a visit. */
export const HAND_OFF = {
  createTargetForExecution: true,
  source: 'execution-individual-target-create',
  returnTo: CREATION_PAGE,
};

export const isExecutionHandOff = (state: unknown): boolean =>
  isRecord(state) && hasMemberValues(state, HAND_OFF) && Boolean(state.formId);

/** A step back carries nothing along: the target that was registered on the last visit waits here. */
export const registeredTarget = { id: '' };
