/*
 * Tests how a refused request is classified, which sentence a failed recovery gives and how the
 * time of the last activity reads. `refusal` builds Axios errors with a response, so no request is
 * sent, and the times are measured from a fixed moment instead of the clock.
 */
import { AxiosError, AxiosHeaders } from 'axios';
import { expect, test } from 'vitest';
import { classifySessionLimitError, recoveryErrorMessage, relativeActivityTime } from './sessionLimit';

function refusal(status: number, error: object = {}) {
  const config = { headers: new AxiosHeaders() };
  const response = { status, data: { error }, statusText: '', headers: {}, config };
  return new AxiosError('refused', undefined, config, null, response);
}

const details = { recovery_token: 'token', portal: { nome: 'Ipê' }, sessoes: [] };

// Status 423, the right code and complete details are needed together: the four rows that expect
// `false` each break one of them.
test.each([
  [423, { code: 'SESSION_LIMIT_EXCEEDED', details }, true],
  [423, { code: 'SESSION_LIMIT_EXCEEDED', details: { ...details, sessoes: undefined } }, false],
  [423, { code: 'SESSION_LIMIT_EXCEEDED' }, false],
  [423, { code: 'PORTAL_LOCKED', details }, false],
  [409, { code: 'SESSION_LIMIT_EXCEEDED', details }, false],
])('%i with %j can be settled by ending a session: %s', (status, error, expected) => {
  expect(classifySessionLimitError(refusal(status, error)) !== null).toBe(expected);
});

test.each([
  [new AxiosError('Network Error'), /^Não foi possível conectar ao servidor/],
  [refusal(429), /^Muitas tentativas/],
  [refusal(422, { code: 'INVALID_RECOVERY_TOKEN' }), /expirou \(5 minutos\)/],
  [refusal(500, { code: 'INTERNAL_ERROR', message: 'Falha interna.' }), /^Falha interna\.$/],
])('a failed recovery is told in a sentence that helps (%#)', (failure, expected) => {
  expect(recoveryErrorMessage(failure)).toMatch(expected);
});

// Units are rounded down: 1,439 minutes are 23 h 59 min and read as 23 h, while 1,440 make a day.
// A time 5 minutes ahead of `now` counts as just now.
test.each([
  [-5, 'agora mesmo'],
  [59, 'há 59 min'],
  [60, 'há 1 h'],
  [1_439, 'há 23 h'],
  [1_440, 'há 1 dia'],
  [2_880, 'há 2 dias'],
])('%i minutes ago reads "%s"', (minutes, expected) => {
  const now = Date.parse('2025-03-05T12:00:00.000Z');
  expect(relativeActivityTime(new Date(now - minutes * 60_000).toISOString(), now)).toBe(expected);
  expect(relativeActivityTime('ontem', now)).toBe('recentemente');
});
