/** What the page begins with: nothing, or what somebody had filled in before they went to register a target. */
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

export interface Arrival {
  creation: ManualCreation;
  /** Where the page leads to in the end. */
  returnPath: string;
  /** Still to be read from the server. */
  createdTargetId: string;
}

export function emptyCreation(today: string): ManualCreation {
  return { formId: '', scheduledDate: today, scheduledTime: '', target: null, executorId: '' };
}

/** `registeredId` names the target with which somebody comes back from the targets' screen. */
export function readArrival(
  state: unknown,
  address: URLSearchParams,
  today: string,
  registeredId: string,
): Arrival {
  const carried = isRecord(state) ? state : {};
  const text = (name: string) => (typeof carried[name] === 'string' ? carried[name] : '');
  const createdTargetId = isTargetCreationRequest(state) ? registeredId : '';
  const kept = createdTargetId
    ? { target: null, executorId: '' }
    : { target: (carried.selectedTarget ?? null) as TargetChoice | null, executorId: text('executorId') };
  return {
    creation: {
      formId: text('formId'),
      scheduledDate: text('scheduledDate') || today,
      scheduledTime: text('scheduledTime'),
      ...kept,
    },
    returnPath: routineReturnPath(carried.creationReturnTo ?? address.get('returnTo')),
    createdTargetId,
  };
}

/** The state for the targets' screen: it tells why somebody comes, and brings the choices back to this page. */
export function departure(creation: ManualCreation, creationReturnTo: string) {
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
