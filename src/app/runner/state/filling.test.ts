/*
 * Checks that an answer which adds or removes earlier pages leaves the worker on the page with the
 * section just answered, though its index may change.
 */
import { expect, test } from 'vitest';
import { choice, question, rule, section } from '../../../form/testForm';
import { testRunner } from '../testRunner';
import { fillingOf, shownPage } from './filling';

const onNewPage = { nova_pagina: true };

test.each([
  ['hides the page before', rule('OCULTAR_SECAO', '2')],
  ['brings up a page before', rule('MOSTRAR_SECAO', '2')],
  ['hides the section that began the page', rule('OCULTAR_SECAO', '3')],
])('an answer that %s takes nobody to another page', (_, consequence) => {
  const { runner } = testRunner([
    section('1', [question('a')]),
    section('2', [question('b')], onNewPage),
    section('3', [question('c')], onNewPage),
    section('4', [choice('here', [consequence])]),
    section('5', [question('e')], onNewPage),
  ]);
  const { store } = runner;
  const shown = () => {
    const filling = fillingOf(store.read());
    return filling.pages[shownPage(filling, store.read().pageIndex)]?.map(({ id }) => id);
  };
  // Section 4 is on the last page but one: index 2 of [1], [2], [3, 4], [5], or 1 while section 2
  // is still hidden. Hiding section 2 must move the index from 2 to 1, or section 5 would be
  // shown.
  store.tell({ type: 'pageOpened', index: fillingOf(store.read()).pages.length - 2 });
  expect(shown()).toContain('4');
  store.tell({ type: 'draftEdited', questionId: 'here', changes: { optionId: 'yes' } });
  expect(shown()).toContain('4');
});
