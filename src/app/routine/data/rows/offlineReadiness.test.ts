import { expect, test } from 'vitest';
import type { RoutineRow } from '../../../../form/records/executionRecords';
import { describeOfflineReadiness } from './offlineReadiness';

test.each([
  ['CONFLICT', 'Conflito', { _work_package_conflict: 'WORK_PACKAGE_ASSIGNMENT_REMOVED' }, true],
  ['READY', 'Disponível offline', {}, true],
  [
    'PREPARATION_PENDING',
    'As imagens',
    { _work_package_operational: 'READY', _work_package_eligibility_code: 'MEDIA_MISSING' },
    false,
  ],
  ['PREPARATION_PENDING', 'ainda não está disponível', { _work_package_operational: 'READY' }, false],
  [
    'ONLINE_REQUIRED',
    'A correção',
    {
      status: 'CORRECAO_SOLICITADA',
      _work_package_eligibility_code: 'WORK_PACKAGE_OPERATION_NOT_AUTHORIZED',
    },
    false,
  ],
  [
    'ONLINE_REQUIRED',
    'Esta execução precisa de conexão',
    { status: 'EM_ANDAMENTO', _work_package_eligibility_code: 'WORK_PACKAGE_OPERATION_NOT_AUTHORIZED' },
    false,
  ],
  [
    'ONLINE_REQUIRED',
    'Este formulário',
    { _work_package_eligibility_code: 'OFFLINE_QUESTION_UNSUPPORTED' },
    false,
  ],
  ['ONLINE_REQUIRED', 'Esta execução precisa de conexão', {}, false],
])('%s: %s', (state, message, marks, isReady) => {
  expect(describeOfflineReadiness(marks as RoutineRow, isReady)).toEqual({
    state,
    message: expect.stringContaining(message),
  });
});
