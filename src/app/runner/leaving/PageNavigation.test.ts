/*
 * Checks two cases in which going forward skips the usual check for missing answers: a form that
 * can only be read, and a question that has just appeared on the current page.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { stubBrowser } from '../../../client/testBrowser';
import { choice, question, rule, section } from '../../../form/testForm';
import { testRunner } from '../testRunner';

beforeEach(() => void stubBrowser());

const lastPage = section('end', [question('how')], { nova_pagina: true });

test('opens the next page of a read-only form even offline and without required answers', async () => {
  const { runner } = testRunner(
    [section('begin', [question('who', { obrigatoria: true })]), lastPage],
    { status: 'CANCELADA' },
    { isOffline: () => true },
  );
  // The status makes the form read-only, so the move is started without `needsServer` and
  // `isAllowed`, and the empty required answer raises no issue.
  await runner.pages.openNextPage();
  expect(runner.store.getState()).toMatchObject({ pageIndex: 1, issues: [], action: null });
});

test('the “next” button first shows a question that the last answer has made visible', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const asksWhy = choice('closed', [rule('MOSTRAR_PERGUNTA', 'why')]);
  const { runner, shown } = testRunner([section('begin', [asksWhy, question('why')])]);
  // There is only one page, so the result depends solely on unseen questions.
  expect(runner.pages.hasMoreQuestions()).toBe(false);
  runner.store.dispatch({ type: 'draftEdited', questionId: 'closed', changes: { optionId: 'yes' } });
  expect(runner.pages.hasMoreQuestions()).toBe(true);
  await runner.pages.openNextPage();
  expect(shown).toEqual(['why']);
  // Until the timers advance, the shown state lags behind the store, and “why” counts as unseen.
  vi.advanceTimersByTime(1000);
  expect(runner.pages.hasMoreQuestions()).toBe(false);
});
