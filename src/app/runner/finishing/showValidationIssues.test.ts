/*
 * Checks that an answer refused by the server and one that breaks a local limit both end up as
 * issues in the store, on the page of the question scrolled to. Both tests change drafts, start
 * finishing or page turning, then read the store state and `shown`, which collects the ids of
 * questions scrolled to.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { expect, test } from 'vitest';
import { question, section } from '../../../form/testForm';
import { testRunner } from '../testRunner';

function refusing(status: number) {
  const error = { code: 'VALIDATION_ERROR', message: 'Use o nome completo.' };
  const response = { status, data: { error } } as AxiosResponse;
  // The rejection is created only when a request calls this function, as a promise rejected in
  // advance would count as unhandled.
  return () => Promise.reject(new AxiosError('', undefined, undefined, null, response));
}

test('if the server refuses an answer when finishing, opens the page with that question', async () => {
  const { runner, server, type, told, shown } = testRunner([
    section('page 1', [question('who', { titulo: 'Quem acompanhou?' }), question('what')]),
    section('page 2', [question('how')], { nova_pagina: true }),
  ]);
  // Starts on the second page, so that `pageIndex: 0` below proves the jump back.
  runner.store.dispatch({ type: 'pageOpened', index: 1 });
  type('who', 'Ana');
  server.connection = refusing(503);
  await runner.finishing.finishExecution();
  expect([runner.store.getState().issues, shown]).toEqual([[], []]);

  // The answer is still unsaved after the 503, so finishing sends it again without new typing.
  server.connection = refusing(422);
  await runner.finishing.finishExecution();
  expect(runner.store.getState()).toMatchObject({
    pageIndex: 0,
    issues: [{ questionId: 'who', label: 'Use o nome completo.' }],
  });
  expect(shown).toEqual(['who']);
  expect(told.at(-1)).toBe('Não foi possível salvar a resposta de “Quem acompanhou?”: Use o nome completo.');
});

test('doesn’t open the next page while a number exceeds its maximum', async () => {
  const { runner, shown } = testRunner([
    section('page 1', [
      question('what'),
      question('age', { tipo_pergunta_codigo: 'NUMERO', valor_maximo: 120 }),
    ]),
    section('page 2', [question('how')], { nova_pagina: true }),
  ]);
  // One above the maximum of 120.
  runner.store.dispatch({ type: 'draftEdited', questionId: 'age', changes: { number: '121' } });
  await runner.pages.openNextPage();
  expect(runner.store.getState()).toMatchObject({ pageIndex: 0, issues: [{ questionId: 'age' }] });
  expect(shown).toEqual(['age']);
});
