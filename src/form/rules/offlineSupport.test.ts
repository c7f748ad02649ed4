/*
 * Covers when a rule counts as impossible to meet. Each row passes its own changes to the source
 * question and tests the same rule against it, so the options and the question type decide the
 * result.
 */
import { expect, test } from 'vitest';
import type { FormQuestion } from '../records/formRecords';
import { choice, option, rule } from '../testForm';
import { isRuleImpossible } from './offlineSupport';

test.each<[boolean, string, Partial<FormQuestion>]>([
  [false, 'an active option', {}],
  [false, 'an option that is switched off', { options: [option('yes', { ativa: false })] }],
  [true, 'a deleted option', { options: [option('no')] }],
  [true, 'an option, although the question now asks for a number', { tipo_pergunta_codigo: 'NUMERO' }],
  [false, 'a question type that only a newer server knows', { tipo_pergunta_codigo: 'DESCONHECIDO' }],
])('isRuleImpossible returns %s for a rule about %s', (isImpossible, _, changes) => {
  // The rule stays the same in each row, so a different result comes from `changes`.
  expect(isRuleImpossible(choice('q', [], changes), rule('OCULTAR_PERGUNTA', 'x'))).toBe(isImpossible);
});
