/*
 * Checks number, gender and the "+" sign of the banner together, since all three words around the
 * count must agree with the noun.
 */
import { expect, test } from 'vitest';
import { newExecutionsBannerText } from './newExecutionsBannerText';

const execution = { execution: 'execução', executions: 'execuções' };
const chamado = { execution: 'chamado', executions: 'chamados' };

// 1.9 is truncated to 1 and 0 is raised to 1, so both read as singular; an inexact 1 takes the
// plural.
test.each([
  [1, true, execution, '1 nova execução atribuída'],
  [3, true, execution, '3 novas execuções atribuídas'],
  [3, false, execution, '3+ novas execuções atribuídas'],
  [1, true, chamado, '1 novo chamado atribuído'],
  [1.9, true, chamado, '1 novo chamado atribuído'],
  [1, false, chamado, '1+ novos chamados atribuídos'],
  [0, true, chamado, '1 novo chamado atribuído'],
])('with the Portal’s words $2, announces %d executions (exact: %s) as $3', (count, exact, words, text) => {
  expect(newExecutionsBannerText(count, exact, words)).toBe(text);
});
