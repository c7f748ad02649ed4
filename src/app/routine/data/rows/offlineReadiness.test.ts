/*
 * Checks which explanation a row gets, from a conflict down to the default for a row without
 * marks. Only the start of each text is compared, so the rest of the wording may change.
 */
import { expect, test } from 'vitest';
import type { RoutineRow } from '../../../../form/records/executionRecords';
import { explainWhyRowCantOpen } from './offlineReadiness';

/**
 * Used with two statuses, to show that only a requested correction changes the text for this code.
 */
const refused = 'WORK_PACKAGE_OPERATION_NOT_AUTHORIZED';

test.each<[string, Partial<RoutineRow>]>([
  ['Conflito', { _work_package_conflict: 'WORK_PACKAGE_ASSIGNMENT_REMOVED' }],
  ['As imagens', { _work_package_eligibility_code: 'MEDIA_MISSING' }],
  ['Este formulário', { _work_package_eligibility_code: 'OFFLINE_QUESTION_UNSUPPORTED' }],
  ['A correção', { _work_package_eligibility_code: refused, status: 'CORRECAO_SOLICITADA' }],
  ['Esta execução precisa', { _work_package_eligibility_code: refused, status: 'EM_ANDAMENTO' }],
  ['Esta execução precisa', {}],
])('“%s…” explains why an execution with %j can’t be opened offline', (start, marks) => {
  expect(explainWhyRowCantOpen(marks as RoutineRow)).toMatch(new RegExp(`^${start}`));
});
