import { expect, test } from 'vitest';
import { CodedError } from '../text/data/codedErrors';
import { failureMessageFor, getFailureMeaning, isFailureOfKind, isVaultLockedError } from './failureCodes';

test('a code is found wherever the phone puts it, also a newer one by its beginning', () => {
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

test('nobody may give up their work for a code that only begins like that of an ending', () => {
  const newer = 'LOCALFIRST_EXECUTION_REMOVED_FOR_NOW';
  expect(failureMessageFor(newer, 'form')).toMatch(/^A execução foi excluída/);
  expect(getFailureMeaning(newer).kind).toBeUndefined();
});
