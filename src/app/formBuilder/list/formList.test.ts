/*
 * Checks the list logic without rendering: first the way from URL and search text to the rows
 * found, then the labels for execution counts. The filter test combines the real filters, status
 * parser and search, so it fails if they stop fitting together.
 */
import { expect, test } from 'vitest';
import type { FormListItem } from '../../../form/authoring/records';
import { countActiveFilters } from '../../core/grid/filters/filterDefinitions';
import { filterRows } from '../../core/grid/lists/filterRows';
import { toPortalWords } from '../../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../core/vocabulary/vocabulary';
import { executionCountLabels } from './formColumns';
import { buildFormFilters, matchForm, parseStatusParam } from './formFilters';

/**
 * The cast allows rows with only the fields that these cases need.
 */
const ROWS = [
  {
    codigo: 'ABERTURA',
    nome: 'Abertura de loja',
    categoria_nome: 'Rotina',
    ativo: true,
    tem_pontuacao: true,
  },
  { codigo: 'VISITA', nome: 'Anotação', categoria_nome: 'Rotina', ativo: false, tem_pontuacao: false },
] as FormListItem[];

test.each([
  ['', '', ['ABERTURA'], 0],
  ['?status=todos', '', ['ABERTURA', 'VISITA'], 1],
  ['?status=false', 'anotacao', ['VISITA'], 1],
  ['?status=qualquer', 'rotina', ['ABERTURA'], 0],
  ['?status=TODOS', 'visit', ['VISITA'], 1],
])('the URL query "%s" and the search "%s" find the forms %j', (address, search, found, activeCount) => {
  const filters = buildFormFilters([]);
  const values = { categoria: [], status: parseStatusParam(new URLSearchParams(address)), pontuacao: [] };
  const { rows } = filterRows(ROWS, filters, values, matchForm(search));
  expect(rows.map(({ codigo }) => codigo)).toEqual(found);
  expect(countActiveFilters(filters, values)).toBe(activeCount);
});

test('shows how many executions a form has and how many are completed, but nothing if unused', () => {
  const none = {
    execucoes_total: 0,
    execucoes_pendentes: 0,
    execucoes_em_andamento: 0,
    execucoes_finalizadas: 0,
    execucoes_canceladas: 0,
  };
  // Starts from zero counts, so each case names only what differs, and keeps the label of each
  // pair without its colour.
  const textsOf = (counts: Partial<FormListItem>) =>
    executionCountLabels({ ...none, ...counts } as FormListItem, toPortalWords(DEFAULT_VOCABULARY)).map(
      ([text]) => text,
    );
  expect(textsOf({})).toEqual([]);
  // Finished executions appear even at 0, whereas pending and running ones at 0 are left out.
  expect(textsOf({ execucoes_total: 3, execucoes_canceladas: 3 })).toEqual([
    '3 execuções',
    'Total concluído: 0',
    '3 cancelada(s)',
  ]);
});
