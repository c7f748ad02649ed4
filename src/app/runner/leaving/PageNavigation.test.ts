import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { stubBrowser } from '../../../client/testBrowser';
import { choice, question, rule, section } from '../../../form/testForm';
import { testRunner } from '../testRunner';

beforeEach(() => void stubBrowser());

const lastPage = section('end', [question('how')], { nova_pagina: true });

test('whoever can only read a form turns its pages, whatever is missing there and without a line', async () => {
  const { runner } = testRunner(
    [section('begin', [question('who', { obrigatoria: true })]), lastPage],
    { status: 'CANCELADA' },
    { isOffline: () => true },
  );
  await runner.pages.openNextPage();
  expect(runner.store.getState()).toMatchObject({ pageIndex: 1, issues: [], action: null });
});

test('a question that an answer has just brought up is seen before anybody goes on', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const asksWhy = choice('closed', [rule('MOSTRAR_PERGUNTA', 'why')]);
  const { runner, shown } = testRunner([section('begin', [asksWhy, question('why')])]);
  expect(runner.pages.hasMoreQuestions()).toBe(false);
  runner.store.dispatch({ type: 'draftEdited', questionId: 'closed', changes: { optionId: 'yes' } });
  expect(runner.pages.hasMoreQuestions()).toBe(true);
  await runner.pages.openNextPage();
  expect(shown).toEqual(['why']);
  vi.advanceTimersByTime(1000);
  expect(runner.pages.hasMoreQuestions()).toBe(false);
});
