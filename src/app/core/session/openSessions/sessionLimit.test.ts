/*
 * Checks which refused sign-ins lead to the recovery dialog, and which message a failed recovery
 * shows.
 */
import { AxiosError, AxiosHeaders } from 'axios';
import { expect, test } from 'vitest';
import { classifySessionLimitError, recoveryErrorMessage } from './sessionLimit';

/**
 * Builds the error that axios throws for a response with this status, with `error` inside the body
 * as the server's error object.
 */
function refusal(status: number, error: object = {}) {
  const config = { headers: new AxiosHeaders() };
  const response = { status, data: { error }, statusText: '', headers: {}, config };
  return new AxiosError('refused', undefined, config, null, response);
}

const details = { recovery_token: 'token', portal: { nome: 'Ipê' }, sessoes: [] };

// Status, code and readable details must all fit: each of the last four rows spoils one of them.
test.each([
  [423, { code: 'SESSION_LIMIT_EXCEEDED', details }, true],
  [423, { code: 'SESSION_LIMIT_EXCEEDED', details: { ...details, sessoes: undefined } }, false],
  [423, { code: 'SESSION_LIMIT_EXCEEDED' }, false],
  [423, { code: 'PORTAL_LOCKED', details }, false],
  [409, { code: 'SESSION_LIMIT_EXCEEDED', details }, false],
])('after status %i and %j at sign-in, offers to end sessions (expected: %s)', (status, error, expected) => {
  expect(classifySessionLimitError(refusal(status, error)) !== null).toBe(expected);
});

// Status 429 decides without a code, and a code without its own sentence falls back to the
// server's message.
test.each([
  [new AxiosError('Network Error'), /^Não foi possível conectar ao servidor/],
  [refusal(429), /^Muitas tentativas/],
  [refusal(422, { code: 'INVALID_RECOVERY_TOKEN' }), /expirou \(5 minutos\)/],
  [refusal(500, { code: 'INTERNAL_ERROR', message: 'Falha interna.' }), /^Falha interna\.$/],
])('if ending another session fails, the error message matches $1', (failure, expected) => {
  expect(recoveryErrorMessage(failure)).toMatch(expected);
});
