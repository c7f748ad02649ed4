/*
 * Checks that the load error agrees with the Portal's term and replaces `detail` when either the
 * status or the code reports a missing execution.
 */
import { expect, test } from 'vitest';
import { executionLoadErrorMessage } from './executionWording';

// "ordem de Serviço" is lowercased whole within the sentence, but keeps its capital S when it
// starts the reason.
test.each([
  ['Visita', 'Sem conexão.', { status: 500 }, 'Não foi possível carregar a visita. Sem conexão.'],
  [
    'ordem de Serviço',
    'x',
    { status: 404 },
    'Não foi possível carregar a ordem de serviço. Ordem de Serviço não encontrada.',
  ],
  [
    'Chamado',
    'x',
    { code: 'EXECUTION_NOT_FOUND' },
    'Não foi possível carregar o chamado. Chamado não encontrado.',
  ],
])('if the Portal calls an execution %j, a failed load shows $3', (word, detail, failure, message) => {
  expect(executionLoadErrorMessage(word, detail, failure)).toBe(message);
});
