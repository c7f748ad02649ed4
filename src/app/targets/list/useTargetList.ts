/*
 * Assembles what the screen with the target list needs. The filter options are fetched first and
 * turned into filters, the filters drive the list that the server pages, and the columns and the
 * export are added to it. The export takes its columns, filter summary and request parameters from
 * the same objects as the grid, so the two must be kept in step here.
 */
import { useQuery } from '@tanstack/react-query';
import { useSearchParams } from 'react-router';
import { ApiClient } from '../../../client/apiClient';
import { type TargetRecord, targetFilterOptions, targetRecord } from '../../../client/records/target';
import { optionalResponseData, responseData } from '../../../client/responses';
import { list as listOf } from '../../../text/data/schema';
import { lowerFirst } from '../../../text/words/casing';
import { useGridColumns } from '../../core/grid/columns/useGridColumns';
import type { GridExportSource } from '../../core/grid/exports/gridExport';
import { useGridFilters } from '../../core/grid/filters/useGridFilters';
import { useServerPagedList } from '../../core/grid/lists/useServerPagedList';
import { useAuth } from '../../core/session/authContext';
import { usePortalVocabulary, usePortalWords } from '../../core/vocabulary/usePortalWords';
import { targetQueryKeys } from '../targetQueries';
import { FORMER_TARGET_COLUMNS, targetColumns } from './targetColumns';
import { buildTargetFilters, statusFilterFromUrl } from './targetFilters';

/** The filtered and sorted list of targets, with its export. */
export function useTargetList() {
  const { vocabulary } = usePortalVocabulary();
  const words = usePortalWords(lowerFirst);
  // The keys depend on the signed-in user, so that cached answers can be kept apart by user.
  const keys = targetQueryKeys(useAuth().session?.user);
  const [address] = useSearchParams();
  const options = useQuery({
    queryKey: keys.filterOptions,
    // The signal lets the request be aborted when the query is cancelled. With a `staleTime` of 0,
    // cached options are fetched again when the screen is next opened.
    queryFn: ({ signal }) =>
      responseData(ApiClient.get('/alvos/filter-options', { signal }), targetFilterOptions),
    staleTime: 0,
  });
  // `options.data` is undefined until the first answer, so the filters must work without it. The
  // status from the address is passed as a value, separate from the definitions.
  const filters = useGridFilters(buildTargetFilters(words, options.data), {
    values: { ativo: statusFilterFromUrl(address) },
  });
  const list = useServerPagedList({
    endpoint: '/alvos',
    row: targetRecord,
    queryKey: keys.grid,
    filters,
    sortedBy: 'nome',
  });
  const columns = useGridColumns({
    screen: 'alvos-grid',
    columns: targetColumns(words),
    defaultKeys: vocabulary.listaAlvo.colunas,
    pinnedKeys: ['codigo_externo', 'nome'],
    renamedKeys: FORMER_TARGET_COLUMNS,
    restoring: 'forgets',
    legacyKeys: { columns: ['tovalin.alvos.grid.columns.v1'], widths: ['tovalin.alvos.grid.widths.v1'] },
  });
  // `recordCount` is the server's total and not the number of rows on the page.
  const exported: GridExportSource<TargetRecord> = {
    title: words.Targets,
    columns: columns.visible,
    // no export while filters are invalid or rows are loading, as the file names the filters
    recordCount: filters.mistakes.length > 0 || list.isWaiting ? undefined : list.query.data?.total,
    // Sends the parameters of the list to a separate endpoint instead of reusing the loaded page.
    // A response without data counts as no rows.
    async loadRows(signal) {
      const request = ApiClient.get('/alvos/exportacao', { params: list.params, signal });
      return (await optionalResponseData(request, listOf(targetRecord))) ?? [];
    },
    filters: filters.summary,
  };
  return { words, filters, options, list, columns, exported };
}

export type TargetList = ReturnType<typeof useTargetList>;
