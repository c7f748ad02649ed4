import { describe, expect, it } from 'vitest';
import { DEFAULT_NOMENCLATURE } from '../../core/vocabulary/nomenclature';
import { buildTargetLabelSet } from '../targetRecord';
import { classificationColumnsFor } from './classificationColumns';
import { matchesClassification } from './classificationFilters';

const south = {
  id: '1',
  nome: ' Região Sul ',
  cor: '#1976D2',
  ativo: true,
  alvos_ativos: 1,
  alvos_inativos: 0,
  alvos_vinculados: 1,
};

describe('matchesClassification', () => {
  it.each([
    [{ search: ' região ', ativo: ['true'] }, true],
    [{ search: '#1976', ativo: [] }, true],
    [{ search: 'norte', ativo: [] }, false],
    [{ search: '', ativo: ['false'] }, false],
    [{ search: '', ativo: ['true', 'false'] }, true],
  ])('%j finds an active one in the south: %s', (choice, found) => {
    expect(matchesClassification(south, choice)).toBe(found);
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
  expect(columns.map((column) => `${column.label}: ${column.text(south)}`)).toEqual([
    'Classificação: Região Sul',
    'Filiais do Sul ativas: 1 filial do Sul',
    'Filiais do Sul inativas: 0 filiais do Sul',
    'Status: Ativo',
  ]);
});
