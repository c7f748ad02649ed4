/*
 * Checks that the choices survive the trip to the targets page and back, and where the creation
 * page leads when it closes. The state is built and read by the real pair of functions, so a field
 * that one of them drops or renames makes the comparison fail.
 */
import { expect, it } from 'vitest';
import { targetWith } from '../../targetSelection/testTargets';
import {
  buildTargetRegistrationRouteState,
  createEmptyExecutionFields,
  readInitialExecutionFields,
} from './initialCreation';

const ROUTINE = '/minha-rotina?tab=execucoes';
/**
 * Differs from the date in `creation`, so a wrong fallback to today would show.
 */
const TODAY = '2030-01-15';
const creation = {
  formId: 'f1',
  scheduledDate: '2030-02-01',
  scheduledTime: '08:30',
  target: targetWith({ id: 't1' }),
  executorId: 'e1',
};

const returnFromTargets = (registeredId: string, left = creation) =>
  readInitialExecutionFields(
    buildTargetRegistrationRouteState(left, ROUTINE),
    new URLSearchParams(),
    TODAY,
    registeredId,
  );

it.each([
  ['', creation],
  [', and leaves a refused date empty', { ...creation, scheduledDate: '' }],
])('restores all fields of a new execution if the user returns without registering a target%s', (_, left) => {
  // An empty date is still a string, so it is kept; today replaces only a date missing from the
  // state.
  expect(returnFromTargets('', left)).toEqual({ creation: left, returnPath: ROUTINE, createdTargetId: '' });
});

it('clears the assigned user of a new execution after another target was registered for it', () => {
  expect(returnFromTargets('t2')).toEqual({
    creation: { ...creation, target: null, executorId: '' },
    returnPath: ROUTINE,
    createdTargetId: 't2',
  });
});

it.each([
  [ROUTINE, ROUTINE],
  ['https://elsewhere.example/minha-rotina', '/execucoes'],
  ['/usuarios', '/execucoes'],
])('creating an execution with the return path %s leads back to %s', (returnTo, returnPath) => {
  // With a null state, the id 'before' must be ignored and the path comes from the address.
  const initial = readInitialExecutionFields(null, new URLSearchParams({ returnTo }), TODAY, 'before');
  expect(initial).toEqual({ creation: createEmptyExecutionFields(TODAY), returnPath, createdTargetId: '' });
});
