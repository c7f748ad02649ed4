/*
 * Checks the phone's filters from the URL to the resulting list, without rendering anything. The
 * same three parsed targets serve the filter cases and the collected options, so a change to one
 * of them can affect several expectations. The URL test also covers the way back, from filters to
 * parameters.
 */
import { expect, it, test } from 'vitest';
import { parseOfflineTarget } from '../../../offline/targets/offlineTarget';
import { collectTargetFilterOptions } from './filters/collectTargetFilterOptions';
import {
  countTargetFilters,
  filterTargets,
  parseTargetFilters,
  withTargetFilterParams,
} from './filters/targetFilters';

/**
 * The targets differ on purpose: b has a latitude beyond 90, so it counts as having no
 * coordinates, and nobody responsible. c has only a support user without a name and a
 * classification id without a name.
 */
const targets = [
  {
    id: 'a',
    nome: 'São João',
    cidade: 'Santos',
    estado: 'SP',
    latitude: -23,
    longitude: -46,
    responsaveis: [{ usuario_id: 'ana', nome: 'Ana', codigo_identificacao: '7' }],
    classificacoes: [{ id: 'x', nome: 'Luxo' }],
  },
  {
    id: 'b',
    nome: 'Centro',
    cidade: 'santos',
    codigo_externo: 'LJ-2',
    ativo: false,
    latitude: 91,
    longitude: 0,
  },
  { id: 'c', nome: 'Porto', responsavel_apoio_usuario_id: 'bia', classificacao_ids: ['y'] },
].map(parseOfflineTarget);

// The row with "ativos", "com" and "true" expects all targets, because values in an unknown
// spelling are ignored. The last row expects b, which has nobody, and c through its support user.
test.each([
  ['', 'abc'],
  ['q= JOÃO', 'a'],
  ['q=lj-2', 'b'],
  ['status=ATIVOS', 'ac'],
  ['status=INATIVOS', 'b'],
  ['status=ativos&coords=com&sem_responsavel=true', 'abc'],
  ['cidade=Santos', 'a'],
  ['coords=COM', 'a'],
  ['coords=SEM', 'bc'],
  ['classificacoes= y ,,x,y', 'ac'],
  ['responsaveis=ana', 'a'],
  ['sem_responsavel=1', 'b'],
  ['sem_responsavel=1&responsaveis=bia', 'bc'],
])('the URL query "%s" filters the targets on the phone to the ids %s', (address, ids) => {
  const shown = filterTargets(targets, parseTargetFilters(new URLSearchParams(address)));
  expect(shown.map(({ id }) => id).join('')).toBe(ids);
});

it('writes the filters of the phone’s targets into the address, and keeps other parameters', () => {
  const query = new URLSearchParams('view=mapa&q=+a&classificacoes=x,x,y&sem_responsavel=1&uf=+');
  const filters = parseTargetFilters(query);
  // The two are the classifications, counted once for x and y, and the checkbox. The search text
  // does not count.
  expect(countTargetFilters({ ...filters, uf: '' })).toBe(2);
  // `uf` holds only a space and is dropped, the repeated x is gone, and the space before "a" is
  // kept.
  expect(withTargetFilterParams(query, filters).toString()).toBe(
    'view=mapa&q=+a&classificacoes=x%2Cy&sem_responsavel=1',
  );
  const none = parseTargetFilters(new URLSearchParams());
  // A search of spaces alone removes `q`, and the empty filters remove the rest, so only `view` is
  // left.
  expect(withTargetFilterParams(query, { ...none, search: '  ' }).toString()).toBe('view=mapa');
});

it('offers only cities, classifications and responsible users that occur in the targets', () => {
  // `toMatchObject` also compares the length of arrays, so this proves that y, which has no name,
  // is not offered.
  expect(collectTargetFilterOptions(targets)).toMatchObject({
    cities: [{ value: 'Santos' }, { value: 'santos' }],
    classifications: [{ value: 'x', label: 'Luxo' }],
    responsibles: [
      { value: 'ana', label: '7 · Ana' },
      { value: 'bia', label: 'bia' },
    ],
  });
});
