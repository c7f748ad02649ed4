/** Explains to the worker why their lists can't be read or stored on this phone. */
import { failureMessageFor, isVaultLockedError } from '../../form/failureCodes';
import { errorCodeAndMessage, errorCodeOf } from '../../text/data/codedErrors';
import { RoutineOfflineError } from './routinePermission';

const UNKNOWN = 'Não foi possível abrir os dados locais de Minhas Pendências neste momento.';

export function mapRoutineOfflineError(failure: unknown): RoutineOfflineError {
  if (failure instanceof RoutineOfflineError) return failure;
  // the shell puts its codes into the message, sometimes among other words
  const codeInMessage = /\b[A-Z][A-Z\d_]{2,100}\b/.exec(errorCodeAndMessage(failure))?.[0];
  const code = errorCodeOf(failure) || (codeInMessage ?? 'OFFLINE_READ_FAILED');
  return new RoutineOfflineError(code, failureMessageFor(code, 'list') ?? UNKNOWN, isVaultLockedError(code));
}
