import { expect, test } from 'vitest';
import { nativeRoutineReturnPath, runnerPopRedirect, safeExecutionReturnTo } from './returnPaths';

const nested = (path: string, returnTo: string) => `${path}?returnTo=${encodeURIComponent(returnTo)}`;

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
])('execution 7 opened from %s leads back to %j', (value, expected) => {
  expect(safeExecutionReturnTo(value, '7')).toBe(expected);
});

test.each([
  ['/minha-rotina?tab=revisoes', '/minha-rotina?tab=revisoes'],
  ['/minha-rotinas', '/minha-rotina'],
  ['/execucoes', '/minha-rotina'],
  [null, '/minha-rotina'],
])('on the phone %s leads to %s', (returnTo, expected) => {
  expect(nativeRoutineReturnPath(returnTo)).toBe(expected);
});

const visit = { navigationType: 'POP', localFirst: false, returnTo: '/alvos/1', isNativeMobile: false };

test.each<[string, Partial<Parameters<typeof runnerPopRedirect>[0]>, string | null]>([
  ['in review', { executionStatus: 'AGUARDANDO_REVISAO' }, '/alvos/1'],
  ['in review, reached by a link', { executionStatus: 'AGUARDANDO_REVISAO', navigationType: 'PUSH' }, null],
  ['done, from nowhere', { executionStatus: 'FINALIZADA', returnTo: '' }, '/execucoes'],
  ['done, on the phone', { executionStatus: 'FINALIZADA', isNativeMobile: true }, '/minha-rotina'],
  ['still open', { executionStatus: 'EM_ANDAMENTO' }, null],
  ['of unknown status', {}, null],
  ['taken over from the phone', { localFirst: true, localFirstState: 'PROCESSADA_SERVIDOR' }, '/alvos/1'],
  [
    'waiting on the phone',
    { localFirst: true, localFirstState: 'AGUARDANDO_SINCRONIZACAO', executionStatus: 'FINALIZADA' },
    null,
  ],
])('going back to an execution %s', (_, differing, expected) => {
  expect(runnerPopRedirect({ ...visit, ...differing })).toBe(expected);
});
