/** Why an execution can't be filled on this phone, in words that say first what becomes of the worker's answers. */
import { failureSentence, isFailureOfKind, isVaultLockError } from '../../form/failureCodes';
import { errorCodeAndMessage } from '../../text/data/codedErrors';

export type OfflineAvailability =
  { state: 'preparing' } | { state: 'ready' } | { state: 'unavailable'; reason: string };

const UNKNOWN_REASON = 'Não foi possível confirmar a cópia local. Conecte-se e abra novamente o formulário.';

export const offlineUnavailableReason = (failure: unknown) =>
  ({
    state: 'unavailable',
    reason: failureSentence(failure, 'form') ?? UNKNOWN_REASON,
  }) satisfies OfflineAvailability;

export const lacksImages = (failure: unknown): boolean => isFailureOfKind(failure, 'imagesMissing');

/**
 * An open form can be filled all the same: it offers to open the vault as soon as something can't be stored, and a
 * picture that got lost says so in its place.
 */
export const leavesFormOpen = (failure: unknown): boolean =>
  isVaultLockError(failure) || errorCodeAndMessage(failure).includes('ILLUSTRATIONS_NOT_READY');
