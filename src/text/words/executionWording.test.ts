import { expect, test } from 'vitest';
import { executionLoadErrorMessage } from './executionWording';

test.each([
  ['visita', 'Sem conexão.', { status: 500 }, 'Não foi possível carregar a visita. Sem conexão.'],
  ['visita', 'x', { status: 404 }, 'Não foi possível carregar a visita. Visita não encontrada.'],
  [
    'chamado',
    'x',
    { code: 'EXECUTION_NOT_FOUND' },
    'Não foi possível carregar o chamado. Chamado não encontrado.',
  ],
])('the word %j: %s', (word, detail, failure, message) => {
  expect(executionLoadErrorMessage(word, detail, failure)).toBe(message);
});
