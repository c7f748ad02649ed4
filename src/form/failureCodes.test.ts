/*
 * Checks how codes are found in errors and matched to `FAILURES`. Messages and kinds may come from
 * a shorter prefix of the code, whereas `getFailureMeaning` accepts only the exact code.
 */
import { expect, test } from 'vitest';
import { CodedError } from '../text/data/codedErrors';
import { failureMessageFor, getFailureMeaning, isFailureOfKind, isVaultLockedError } from './failureCodes';

test('explains an error by the error code anywhere in its text, and an unknown code by its beginning', () => {
  expect(isVaultLockedError(new Error('Vault said DEVICE_AUTHENTICATION_BUSY: prompt is open'))).toBe(true);
  expect(isVaultLockedError(new CodedError('OFFLINE_SCOPE_LOCKED', 'closed while it was being opened'))).toBe(
    true,
  );
  // Neither this code nor its prefix `DEVICE_AUTHENTICATION` has a kind, so the search ends
  // without one.
  expect(isVaultLockedError('DEVICE_AUTHENTICATION_UNAVAILABLE')).toBe(false);
  expect(failureMessageFor('DEVICE_AUTHENTICATION_UNAVAILABLE', 'form')).toMatch(
    'precisa de bloqueio de tela',
  );
  // this code has no kind of its own, but gets that of `NATIVE_OFFLINE_FAILURE`
  expect(isFailureOfKind('NATIVE_OFFLINE_FAILURE_DATA_PRESERVED', 'passing')).toBe(true);
  // The code's own row has only a `list` sentence, so the search for `form` goes on to
  // `OFFLINE_AUTHORIZATION`.
  expect(failureMessageFor('OFFLINE_AUTHORIZATION_EXPIRED', 'form')).toMatch(/^Valide a autorização/);
  expect(failureMessageFor(null, 'form')).toBeUndefined();
});

test('an unknown error code doesn’t end an execution, even if it begins like a code that does', () => {
  const newer = 'LOCALFIRST_EXECUTION_REMOVED_FOR_NOW';
  // Dropping `_NOW` and then `_FOR` leads to `LOCALFIRST_EXECUTION_REMOVED`, whose sentence is
  // shown.
  expect(failureMessageFor(newer, 'form')).toMatch(/^A execução foi excluída/);
  expect(getFailureMeaning(newer).kind).toBeUndefined();
});
