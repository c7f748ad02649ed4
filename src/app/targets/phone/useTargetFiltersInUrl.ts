import { startTransition, useMemo, useOptimistic } from 'react';
import { usePageSearchParams } from '../../core/routes/usePageSearchParams';
import { type PhoneTargetFilters, parseTargetFilters, withTargetFilterParams } from './filters/targetFilters';

export type TargetsMode = 'mapa' | 'grid';

/** Keeps filters and view in the URL, to restore them when the user returns from a target. */
export function useTargetFiltersInUrl() {
  const [query, replace] = usePageSearchParams();
  const filters = useMemo(() => parseTargetFilters(query), [query]);
  // optimistic update, as the URL changes too late for users who type fast
  const [searchText, showSearchText] = useOptimistic(filters.search);
  const withChanges = (changed: Partial<PhoneTargetFilters>) =>
    withTargetFilterParams(query, { ...filters, ...changed });

  return {
    filters,
    /** Updates the URL synchronously, as the next tap builds on it. */
    change: (changed: Partial<PhoneTargetFilters>) => replace(withChanges(changed), { flushSync: true }),
    reset: () => replace(withTargetFilterParams(query, parseTargetFilters(new URLSearchParams()))),
    searchText,
    type: (search: string) =>
      startTransition(() => {
        showSearchText(search);
        replace(withChanges({ search }));
      }),
    mode: (query.get('view') === 'mapa' ? 'mapa' : 'grid') as TargetsMode,
    setMode(mode: TargetsMode) {
      const next = new URLSearchParams(query);
      next.set('view', mode);
      replace(next);
    },
  };
}

export type TargetsUrlState = ReturnType<typeof useTargetFiltersInUrl>;
