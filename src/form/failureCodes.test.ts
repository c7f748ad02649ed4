import { expect, test } from 'vitest';
import { CodedError } from '../text/data/codedErrors';
import { failureMessageFor, getFailureMeaning, isFailureOfKind, isVaultLockedError } from './failureCodes';

test('finds a failure code anywhere in an error, and recognises an unknown one by its beginning', () => {
  expect(isVaultLockedError(new Error('Vault said DEVICE_AUTHENTICATION_BUSY: prompt is open'))).toBe(true);
  expect(isVaultLockedError(new CodedError('OFFLINE_SCOPE_LOCKED', 'closed while it was being opened'))).toBe(
    true,
  );
  expect(isVaultLockedError('DEVICE_AUTHENTICATION_UNAVAILABLE')).toBe(false);
  expect(failureMessageFor('DEVICE_AUTHENTICATION_UNAVAILABLE', 'form')).toMatch(
    'precisa de bloqueio de tela',
  );
  // this code has no kind of its own, but gets that of `NATIVE_OFFLINE_FAILURE`
  expect(isFailureOfKind('NATIVE_OFFLINE_FAILURE_DATA_PRESERVED', 'passing')).toBe(true);
  expect(failureMessageFor('OFFLINE_AUTHORIZATION_EXPIRED', 'form')).toMatch(/^Valide a autorização/);
  expect(failureMessageFor(null, 'form')).toBeUndefined();
});

test('doesn’t take an unknown code for the end of an execution if it only begins like such a code', () => {
  const newer = 'LOCALFIRST_EXECUTION_REMOVED_FOR_NOW';
  expect(failureMessageFor(newer, 'form')).toMatch(/^A execução foi excluída/);
  expect(getFailureMeaning(newer).kind).toBeUndefined();
});
