/**
 * Initial values of the creation page: empty, or the choices that the user made before leaving to register a target.
 */
import type { TargetChoice } from '../../../../client/records/targetChoice';
import { isRecord } from '../../../../text/data/records';
import { routineReturnPath } from '../../../core/routes/addresses/routineReturnPath';
import { isTargetCreationRequest, TARGET_CREATION_STATE } from '../../../targets/list/targetCreationRequest';
import type { Schedule } from '../schedule';

export interface ManualCreation extends Schedule {
  formId: string;
  target: TargetChoice | null;
  executorId: string;
}

export interface InitialCreation {
  creation: ManualCreation;
  /** The page that opens when this one closes. */
  returnPath: string;
  /** Id of a target that the user has just registered and that isn't loaded yet; else empty. */
  createdTargetId: string;
}

export function createEmptyExecutionFields(today: string): ManualCreation {
  return { formId: '', scheduledDate: today, scheduledTime: '', target: null, executorId: '' };
}

/**
 * `registeredId` is the target that was registered last. It is ignored unless `state` shows that the user left this
 * page to register it.
 */
export function readInitialExecutionFields(
  state: unknown,
  address: URLSearchParams,
  today: string,
  registeredId: string,
): InitialCreation {
  const carried = isRecord(state) ? state : {};
  const text = (name: string, missing = '') => (typeof carried[name] === 'string' ? carried[name] : missing);
  const createdTargetId = isTargetCreationRequest(state) ? registeredId : '';
  const kept = createdTargetId
    ? { target: null, executorId: '' }
    : { target: (carried.selectedTarget ?? null) as TargetChoice | null, executorId: text('executorId') };
  return {
    creation: {
      formId: text('formId'),
      scheduledDate: text('scheduledDate', today),
      scheduledTime: text('scheduledTime'),
      ...kept,
    },
    returnPath: routineReturnPath(carried.creationReturnTo ?? address.get('returnTo')),
    createdTargetId,
  };
}

/** Builds the navigation state for the targets page: why it is opened, and the choices to restore afterwards. */
export function buildTargetRegistrationRouteState(creation: ManualCreation, creationReturnTo: string) {
  const { formId, scheduledDate, scheduledTime, target: selectedTarget, executorId } = creation;
  return {
    ...TARGET_CREATION_STATE,
    formId,
    scheduledDate,
    scheduledTime,
    selectedTarget,
    executorId,
    creationReturnTo,
  };
}
