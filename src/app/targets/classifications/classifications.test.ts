import { describe, expect, it } from 'vitest';
import { DEFAULT_NOMENCLATURE } from '../../core/vocabulary/nomenclature';
import { buildTargetLabelSet } from '../targetRecord';
import { classificationColumnsFor } from './classificationColumns';
import {
  activeClassificationFilterCount,
  classificationFilterSummary,
  matchesClassificationFilters,
} from './classificationFilters';

const south = {
  id: '1',
  nome: ' Região Sul ',
  cor: '#1976D2',
  ativo: true,
  alvos_ativos: 1,
  alvos_inativos: 0,
  alvos_vinculados: 1,
};

describe('filters', () => {
  it.each([
    [{ busca: ' região ', ativo: ['true'] }, true],
    [{ busca: '#1976', ativo: [] }, true],
    [{ busca: 'norte', ativo: [] }, false],
    [{ busca: '', ativo: ['false'] }, false],
    [{ busca: '', ativo: ['true', 'false'] }, true],
  ])('%j finds an active one in the south: %s', (filters, found) => {
    expect(matchesClassificationFilters(south, filters)).toBe(found);
  });

  it('counts what differs from the active ones alone', () => {
    const count = (busca: string, ativo: string[]) => activeClassificationFilterCount({ busca, ativo });
    expect([count(' ', ['true']), count('a', []), count('', ['true', 'false'])]).toEqual([0, 2, 1]);
  });

  it('tells reports nothing of a filter that selects everything', () => {
    expect(classificationFilterSummary({ busca: ' sul ', ativo: ['true', 'false'] })).toEqual([
      { label: 'Busca', value: 'sul' },
      { label: 'Status', value: 'Ativo, Inativo' },
    ]);
    expect(classificationFilterSummary({ busca: '', ativo: [] })[1]?.value).toBe('');
  });
});

it('names and counts in the Portal’s words', () => {
  const usual = classificationColumnsFor(buildTargetLabelSet(DEFAULT_NOMENCLATURE));
  expect(usual.map((column) => column.label)).toContain('Alvos ativos');
  const labels = buildTargetLabelSet({
    ...DEFAULT_NOMENCLATURE,
    alvo: { singular: 'Filial do Sul', plural: 'Filiais do Sul' },
  });
  const columns = classificationColumnsFor(labels);
  expect(columns.map((column) => `${column.label}: ${column.exportValue(south)}`)).toEqual([
    'Classificação: Região Sul',
    'Filiais do Sul ativas: 1 filial do Sul',
    'Filiais do Sul inativas: 0 filiais do Sul',
    'Status: Ativo',
  ]);
});
