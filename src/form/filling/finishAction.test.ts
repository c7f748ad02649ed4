/*
 * Checks when finishing is offered, with a table whose rows override a few flags of an editable,
 * filled form and a worker who has all rights.
 */
import { expect, test } from 'vitest';
import type { ExecutionStatus } from '../records/executionRecords';
import { isFinishActionAvailable } from './finishAction';

const rights = { canStart: true, canRespond: true, canFinalize: true };
const filling = { isEditable: true, isFrozen: false, hasInput: true };

test.each<[ExecutionStatus, Partial<typeof rights>, Partial<typeof filling>, boolean]>([
  ['EM_ANDAMENTO', { canRespond: false }, { hasInput: false }, true],
  ['EM_ANDAMENTO', {}, { isFrozen: true }, false],
  ['CORRECAO_SOLICITADA', {}, {}, true],
  ['CORRECAO_SOLICITADA', { canRespond: false }, {}, false],
  ['PENDENTE', {}, {}, true],
  ['PENDENTE', {}, { hasInput: false }, false],
  ['PENDENTE', { canStart: false }, {}, false],
  ['FINALIZADA', {}, {}, false],
])('an execution (%s, rights %j, form %j) can be finished: %s', (status, lacking, differing, expected) => {
  // The later spread wins, so a row names just the flags that differ. `as const` makes this a
  // tuple, which the spread call needs.
  const given = [
    { ...rights, ...lacking },
    { ...filling, ...differing },
  ] as const;
  expect(isFinishActionAvailable(status, ...given)).toBe(expected);
});
