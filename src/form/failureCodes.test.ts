import { expect, test } from 'vitest';
import { CodedError } from '../text/data/codedErrors';
import { isLocked, isOfKind, meaningOf, sentenceFor } from './failureCodes';

test('a code is found wherever the phone puts it, also a newer one by its beginning', () => {
  expect(isLocked(new Error('Vault said DEVICE_AUTHENTICATION_BUSY: prompt is open'))).toBe(true);
  expect(isLocked(new CodedError('OFFLINE_SCOPE_LOCKED', 'closed while it was being opened'))).toBe(true);
  expect(isLocked('DEVICE_AUTHENTICATION_UNAVAILABLE')).toBe(false);
  expect(sentenceFor('DEVICE_AUTHENTICATION_UNAVAILABLE', 'form')).toMatch('precisa de bloqueio de tela');
  // this code has no kind of its own, but gets that of `NATIVE_OFFLINE_FAILURE`
  expect(isOfKind('NATIVE_OFFLINE_FAILURE_DATA_PRESERVED', 'passing')).toBe(true);
  expect(sentenceFor('OFFLINE_AUTHORIZATION_EXPIRED', 'form')).toMatch(/^Valide a autorização/);
  expect(sentenceFor(null, 'form')).toBeUndefined();
});

test('nobody may give up their work for a code that only begins like that of an ending', () => {
  const newer = 'LOCALFIRST_EXECUTION_REMOVED_FOR_NOW';
  expect(sentenceFor(newer, 'form')).toMatch(/^A execução foi excluída/);
  expect(meaningOf(newer).kind).toBeUndefined();
});
