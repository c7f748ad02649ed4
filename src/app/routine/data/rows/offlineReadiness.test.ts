import { expect, test } from 'vitest';
import type { RoutineRow } from '../../../../form/records/executionRecords';
import { DEFAULT_NOMENCLATURE, mergeNomenclature } from '../../../core/vocabulary/nomenclature';
import { portalWords } from '../../../core/vocabulary/portalWords';
import { describeOfflineReadiness } from './offlineReadiness';

const words = portalWords(DEFAULT_NOMENCLATURE);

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
  expect(describeOfflineReadiness(marks as RoutineRow, isReady, words)).toEqual({
    state,
    message: expect.stringContaining(message),
  });
});

test('speaks of what the Portal calls an execution', () => {
  const own = portalWords(mergeNomenclature({ execucao: { singular: 'Chamado' } }));
  expect(describeOfflineReadiness({} as RoutineRow, false, own).message).toMatch(/^Este chamado precisa/);
});
