/**
 * Lets users register a missing target while they create an execution. Afterwards the browser goes back to the creation
 * page, whose history entry holds what was filled in.
 */
import { hasSameMemberValues, isRecord } from '../../../text/data/records';

export const CREATION_PAGE = '/execucoes/nova/individual';

/** Navigation state with which the creation page opens the targets page. */
export const TARGET_CREATION_STATE = {
  createTargetForExecution: true,
  source: 'execution-individual-target-create',
  returnTo: CREATION_PAGE,
};

export const isTargetCreationRequest = (state: unknown): boolean =>
  isRecord(state) && hasSameMemberValues(state, TARGET_CREATION_STATE) && Boolean(state.formId);

/** Holds the new target's id for the creation page, as going back in the history carries no data. */
export const registeredTarget = { id: '' };
