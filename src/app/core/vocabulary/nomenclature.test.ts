/*
 * Checks how a Portal's own words and columns are merged with the defaults, including former names
 * and missing parts.
 */
import { expect, test } from 'vitest';
import { DEFAULT_TARGET_LIST_COLUMNS } from '../../../client/records/portal';
import { DEFAULT_NOMENCLATURE, mergeNomenclature } from './nomenclature';

// `responsavel_nome` and `responsaveis` end up as one column, and `x` is dropped. `codigo_externo`
// and `nome` are expected first even if not asked for. Only an empty list brings back the default
// columns.
test.each([
  [
    'former names of columns, and unknown ones',
    ['responsavel_nome', 'cidade', 'x', 'nome', 'responsaveis'],
    ['codigo_externo', 'nome', 'responsaveis', 'cidade'],
  ],
  ['nothing known', ['x'], ['codigo_externo', 'nome']],
  ['an empty list', [], DEFAULT_TARGET_LIST_COLUMNS],
])('the target list shows its columns after %s', (_, colunas, shown) => {
  expect(mergeNomenclature({ listaAlvo: { colunas } }).listaAlvo.colunas).toEqual(shown);
});

test('what the Portal leaves out keeps the product’s words', () => {
  expect(mergeNomenclature(null)).toEqual(DEFAULT_NOMENCLATURE);
  // Partial entries replace just what they name: `alvo` keeps its singular. The label of
  // `responsaveis` also becomes its plural, and the label of `atividades` wins over that of
  // `rotina`.
  const words = mergeNomenclature({
    alvo: { plural: 'Lojas' },
    responsaveis: { label: 'Gestores' },
    rotina: { label: 'Rotina' },
    atividades: { label: 'Minhas Visitas' },
    detalheAlvo: { campos: { cpf_cnpj: false } },
  });
  expect(words.alvo).toEqual({ singular: 'Alvo', plural: 'Lojas' });
  expect(words.responsaveis).toEqual({ singular: 'Responsável', plural: 'Gestores', label: 'Gestores' });
  expect(words.rotina.label).toBe('Minhas Visitas');
  expect(words.detalheAlvo).toEqual({
    ...DEFAULT_NOMENCLATURE.detalheAlvo,
    campos: { ...DEFAULT_NOMENCLATURE.detalheAlvo.campos, cpf_cnpj: false },
  });
});
