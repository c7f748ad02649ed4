import { expect, it } from 'vitest';
import type { ExecutionImportRow } from '../../../client/records/executionImport';
import { toPortalWords } from '../../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../core/vocabulary/vocabulary';
import { buildExecutionImportTexts, formatImportedDate, getImportRowMessages } from './executionImportTexts';

it.each([
  ['Execução', 'Execuções', 'Serão criadas 1.500 execuções.', 'Não há execuções válidas para importar.'],
  ['Chamado', 'Chamados', 'Serão criados 1.500 chamados.', 'Não há chamados válidos para importar.'],
])('import texts agree in gender with “%s” and “%s”', (singular, plural, question, nothingImportable) => {
  const words = buildExecutionImportTexts(
    toPortalWords({ ...DEFAULT_VOCABULARY, execucao: { singular, plural } }),
  );
  expect(words.question(1500)).toContain(question);
  expect(words.nothingImportable).toBe(nothingImportable);
});

it.each([
  ['2025-03-07', '07/03/2025'],
  ['2025-03-07T10:00', '2025-03-07T10:00'],
  ['amanhã', 'amanhã'],
  [null, '-'],
])('shows the imported date %j as %s', (day, shown) => {
  expect(formatImportedDate(day)).toBe(shown);
});

it('shows the errors of an invalid row of an import, and the warnings of a valid one', () => {
  const row = { mensagens: ['A data já passou.'], erros: ['Sem data.'] };
  const messages = (status: string) => getImportRowMessages({ ...row, status } as ExecutionImportRow);
  expect(messages('ERRO')).toEqual(['Sem data.']);
  expect(messages('AVISO')).toEqual(['A data já passou.']);
});
