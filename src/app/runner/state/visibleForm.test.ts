/*
 * Checks which sections, questions and pages remain visible when answers trigger rules, and that
 * the open page stays open when the pages before it change. Each test answers a choice question
 * through the store, then compares `getVisibleForm` for the states before and after.
 */
import { expect, test } from 'vitest';
import { choice, question, rule, section } from '../../../form/testForm';
import { testRunner } from '../testRunner';
import type { RunnerEvent } from './runnerReducer';
import { clampPageIndex, getVisibleForm } from './visibleForm';

const onNewPage = { nova_pagina: true };

const CHANGES = [
  ['hides an earlier page', rule('OCULTAR_SECAO', '2')],
  ['makes an earlier page visible', rule('MOSTRAR_SECAO', '2')],
  ['hides the first section of this page', rule('OCULTAR_SECAO', '3')],
] as const;

/**
 * The first answer is the worker's own, on the open page; the second is read from outside, for a
 * question on the first page.
 */
const ANSWERS: RunnerEvent[] = [
  { type: 'draftEdited', questionId: 'here', changes: { optionId: 'yes' } },
  { type: 'answersRead', answers: [{ id: 'foreign', pergunta_id: 'there', opcao_id: 'yes' }] },
];

test.each(CHANGES)('keeps the current page open if an answer of any user %s', (_, consequence) => {
  for (const answer of ANSWERS) {
    const { runner } = testRunner([
      section('1', [choice('there', [consequence])]),
      section('2', [question('b')], onNewPage),
      section('3', [question('c')], onNewPage),
      section('4', [choice('here', [consequence])]),
      section('5', [question('e')], onNewPage),
    ]);
    const { store } = runner;
    const shown = () => {
      const visibleForm = getVisibleForm(store.getState());
      return visibleForm.pages[clampPageIndex(visibleForm, store.getState().pageIndex)]?.map(({ id }) => id);
    };
    const { pages } = getVisibleForm(store.getState());
    // Opens the page with sections 3 and 4, the last but one whether or not section 2 is visible.
    // If section 2 then disappears, its index falls from 2 to 1, so a fixed index would show
    // section 5.
    store.dispatch({ type: 'pageOpened', index: pages.length - 2 });
    store.dispatch(answer);
    expect(shown()).toContain('4');
    // Makes sure that the rule took effect, as otherwise the page would stay open trivially.
    expect(getVisibleForm(store.getState()).pages).not.toEqual(pages);
  }
});

test('getVisibleForm memoises the results for the last two states', () => {
  const sections = [section('1', [choice('here', [rule('OCULTAR_PERGUNTA', 'b')]), question('b')])];
  const { store } = testRunner(sections).runner;
  const before = store.getState();
  store.dispatch({ type: 'draftEdited', questionId: 'here', changes: { optionId: 'yes' } });
  const after = store.getState();
  const shown = getVisibleForm(before);
  const hidden = getVisibleForm(after);
  expect(hidden).not.toEqual(shown);
  // Asks for the older state after the newer one: a cache of one result would build a new object
  // here, and `pageIndexAfterAnswer` compares the two by identity.
  expect(getVisibleForm(before)).toBe(shown);
  expect(getVisibleForm(after)).toBe(hidden);
});

test('lists only visible sections and questions, each in the order of the form', () => {
  // Sections and questions are listed out of order, so the expected result depends on sorting as
  // well as on the rules, which hide `b` and section 3.
  const sections = [
    section('2', [question('d', { ordem: 2 }), question('c', { ordem: 1 })], { ordem: 2 }),
    section('1', [choice('a', [rule('OCULTAR_PERGUNTA', 'b'), rule('OCULTAR_SECAO', '3')]), question('b')]),
    section('3', [question('e')]),
  ];
  const { store } = testRunner(sections).runner;
  store.dispatch({ type: 'draftEdited', questionId: 'a', changes: { optionId: 'yes' } });
  const visible = getVisibleForm(store.getState()).sections;
  expect(visible.map(({ id, questions }) => [id, ...questions.map((each) => each.id)])).toEqual([
    ['1', 'a'],
    ['2', 'c', 'd'],
  ]);
});
