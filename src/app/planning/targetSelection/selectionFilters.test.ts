/*
 * Checks that filters survive the whole way from chosen values through request parameters to their
 * stored form and back.
 */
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

it('restores the stored filters of a target selection, including those that the user emptied', () => {
  // `WITHOUT_VALUE` stands last because restoring appends it after the ids, and the comparison
  // minds the order. The emptied `status` must not fall back to an initial value.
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
