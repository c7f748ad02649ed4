import { expect, it } from 'vitest';
import {
  buildFilterRequestParams,
  initialFilterValues,
  WITHOUT_VALUE,
} from '../../core/grid/filters/filterDefinitions';
import { toPortalWords } from '../../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../core/vocabulary/vocabulary';
import { buildTargetFilters, restoreStoredFilters, toStoredFilters } from './selectionFilters';

const filters = buildTargetFilters(toPortalWords(DEFAULT_VOCABULARY), 'BATCH_EXECUTION');

it('finds the filters of a captured list again as they were, also where they were emptied', () => {
  const values = {
    ...initialFilterValues(filters),
    classificacao_ids: ['k1', 'k2', WITHOUT_VALUE],
    cidades: ['Bauru'],
    status: [],
  };
  const captured = toStoredFilters(buildFilterRequestParams(filters, values));
  expect(captured).toEqual({ classificacao_ids: 'k1,k2', sem_classificacao: true, cidades: 'Bauru' });
  expect(restoreStoredFilters(filters, captured)).toEqual(values);
});
