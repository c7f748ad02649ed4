/** Explains to the worker why an execution can't be filled on this phone, and what happens to their answers. */
import { failureMessageFor, isFailureOfKind, isVaultLockedError } from '../../form/failureCodes';
import { errorCodeAndMessage } from '../../text/data/codedErrors';

export type OfflineAvailability =
  { state: 'preparing' } | { state: 'ready' } | { state: 'unavailable'; reason: string };

const UNKNOWN_REASON = 'Não foi possível confirmar a cópia local. Conecte-se e abra novamente o formulário.';

export const offlineUnavailableReason = (failure: unknown) =>
  ({
    state: 'unavailable',
    reason: failureMessageFor(failure, 'form') ?? UNKNOWN_REASON,
  }) satisfies OfflineAvailability;

export const isMissingImagesError = (failure: unknown): boolean => isFailureOfKind(failure, 'imagesMissing');

/**
 * Whether an open form can still be filled after this failure: a closed vault can be opened once there is something to
 * store, and a missing image is reported beside its question.
 */
export const canFillOpenFormDespiteError = (failure: unknown): boolean =>
  isVaultLockedError(failure) || errorCodeAndMessage(failure).includes('ILLUSTRATIONS_NOT_READY');
