/*
 * Checks the rules that turn permissions and statuses into visible reviews, visible executions and
 * offered actions. The functions under test are pure, so each row of a table is a complete case
 * and needs no setup.
 */
import { expect, test } from 'vitest';
import type { ExecutionStatus } from '../records/executionRecords';
import { canSeeExecutionStatus, executionActionFlags } from './executionAccess';
import { canWorkReviewQueue, visibleReviewStatuses } from './reviewAccess';

// The export permission alone shows all six statuses, but next to a permission for a single status
// it adds nothing, so one remains. Seeing every review doesn't imply deciding on them, as the
// third row shows.
test.each([
  [['REVISOES_EXPORTAR'], 6, false],
  [['REVISOES_VISUALIZAR_APROVADAS', 'REVISOES_EXPORTAR'], 1, false],
  [['EXECUCOES_REVISAR'], 6, false],
  [['REVISOES_FINALIZAR'], 6, true],
  [['REVISOES_MOTIVOS_GERENCIAR'], 0, false],
  [undefined, 0, false],
])('permissions %j show reviews in %i statuses and allow decisions: %s', (permissions, count, mayWork) => {
  expect(visibleReviewStatuses(permissions)).toHaveLength(count);
  expect(canWorkReviewQueue(permissions)).toBe(mayWork);
});

// `EM_ATRASO` has no entry in the status table, so even a general permission doesn't reveal it.
test.each([
  ['EXECUCOES_EXPORTAR', 'FINALIZADA', true],
  ['EXECUCOES_EXPORTAR', 'EM_ATRASO', false],
  ['EXECUCOES_INICIAR', 'PENDENTE', true],
  ['EXECUCOES_INICIAR', 'EM_ANDAMENTO', false],
  ['EXECUCOES_RESPONDER', 'CORRECAO_SOLICITADA', true],
  ['EXECUCOES_VISUALIZAR_REPROVADAS', 'REPROVADA', true],
])('users with the permission %s see executions in the status %s: %s', (permission, status, expected) => {
  expect(canSeeExecutionStatus(status, (code) => code === permission)).toBe(expected);
});

// Rights count only in a matching status: for `CORRECAO_SOLICITADA`, the right to finalize doesn't
// give `canFinalize`, but together with `canRespond` it gives `canResubmit`.
test.each<[ExecutionStatus, string[], string[]]>([
  ['PENDENTE', ['canStart', 'canRespond', 'canFinalize'], ['canStart']],
  ['EM_ANDAMENTO', ['canFinalize'], ['canFinalize', 'canOpenRunner']],
  ['CORRECAO_SOLICITADA', ['canRespond'], ['canRespond', 'canOpenRunner']],
  ['CORRECAO_SOLICITADA', ['canRespond', 'canFinalize'], ['canRespond', 'canResubmit', 'canOpenRunner']],
  ['FINALIZADA', ['canStart', 'canRespond', 'canFinalize'], []],
])('an execution in the status %s offers users with rights %j the actions %j', (status, rights, expected) => {
  const has = (right: string) => rights.includes(right);
  const flags = executionActionFlags(status, {
    canStart: has('canStart'),
    canRespond: has('canRespond'),
    canFinalize: has('canFinalize'),
  });
  // Names come in the order of the properties in the returned object, so reordering those makes
  // this comparison fail.
  expect(Object.entries(flags).flatMap(([name, isOffered]) => (isOffered ? name : []))).toEqual(expected);
});
