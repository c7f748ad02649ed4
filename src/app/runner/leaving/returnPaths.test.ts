/*
 * Checks where leaving a form leads: which return paths are accepted, which of them the phone
 * keeps, and when going back to an execution that has ended redirects instead of opening the form.
 */
import { expect, test } from 'vitest';
import { nativeRoutineReturnPath, runnerPopRedirect, safeExecutionReturnTo } from './returnPaths';

/**
 * Encoding keeps the `?` and `=` of an inner path inside the outer parameter, so that paths can be
 * nested more than once.
 */
const nested = (path: string, returnTo: string) => `${path}?returnTo=${encodeURIComponent(returnTo)}`;

// The nested row takes two steps: `/execucoes/7/executar/` matches execution 7 once its trailing
// slash is cut, its `returnTo` is `/execucoes/7`, which matches too, and only the path inside that
// one is returned. `/execucoes/70` passes because whole paths are compared, not prefixes.
test.each([
  ['/execucoes?status=PENDENTE#7', '/execucoes?status=PENDENTE#7'],
  ['//evil.example/x', ''],
  ['https://evil.example/', ''],
  [undefined, ''],
  ['/execucoes/7', ''],
  ['/execucoes/70', '/execucoes/70'],
  [
    nested('/execucoes/7/executar/', nested('/execucoes/7', '/minha-rotina?tab=mapa')),
    '/minha-rotina?tab=mapa',
  ],
  [nested('/execucoes/7', '//evil.example'), ''],
])('leaving execution 7 with the return path %s leads to %j ("": not allowed)', (value, expected) => {
  expect(safeExecutionReturnTo(value, '7')).toBe(expected);
});

test.each([
  ['/minha-rotina?tab=revisoes', '/minha-rotina?tab=revisoes'],
  ['/minha-rotinas', '/minha-rotina'],
  ['/execucoes', '/minha-rotina'],
  [null, '/minha-rotina'],
])('on the phone, leaving a form whose return path is %s opens %s', (returnTo, expected) => {
  expect(nativeRoutineReturnPath(returnTo)).toBe(expected);
});

/**
 * Each row below overrides only what differs from this visit. Without a status the execution
 * doesn't count as ended, hence null for the unknown one.
 */
const visit = { navigationType: 'POP', localFirst: false, returnTo: '/alvos/1', isNativeMobile: false };

test.each<[string, Partial<Parameters<typeof runnerPopRedirect>[0]>, string | null]>([
  ['in review', { executionStatus: 'AGUARDANDO_REVISAO' }, '/alvos/1'],
  ['in review, but by a link', { executionStatus: 'AGUARDANDO_REVISAO', navigationType: 'PUSH' }, null],
  ['finished, without return path', { executionStatus: 'FINALIZADA', returnTo: '' }, '/execucoes'],
  ['finished, on the phone', { executionStatus: 'FINALIZADA', isNativeMobile: true }, '/minha-rotina'],
  ['still open', { executionStatus: 'EM_ANDAMENTO' }, null],
  ['of unknown status', {}, null],
  ['sent by the phone', { localFirst: true, localFirstState: 'PROCESSADA_SERVIDOR' }, '/alvos/1'],
  [
    'finished on the phone, but not sent',
    { localFirst: true, localFirstState: 'AGUARDANDO_SINCRONIZACAO', executionStatus: 'FINALIZADA' },
    null,
  ],
])('going back to the form of an execution %s redirects to the page $2', (_, differing, expected) => {
  expect(runnerPopRedirect({ ...visit, ...differing })).toBe(expected);
});
