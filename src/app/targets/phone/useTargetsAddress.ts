import { startTransition, useMemo, useOptimistic } from 'react';
import { useSearchParams } from 'react-router';
import { type PhoneTargetFilters, readTargetFilters, writeTargetFilters } from './filters/targetFilters';

export type TargetsMode = 'mapa' | 'grid';

/** What the list shows is kept in the page's address, so that it is there again after a look at a target. */
export function useTargetsAddress() {
  const [query, setQuery] = useSearchParams();
  const filters = useMemo(() => readTargetFilters(query), [query]);
  // the address follows a moment later, which whoever types fast would notice
  const [typed, showTyped] = useOptimistic(filters.search);
  const replace = (next: URLSearchParams, flushSync = false) => setQuery(next, { replace: true, flushSync });
  const withChanges = (changed: Partial<PhoneTargetFilters>) =>
    writeTargetFilters(query, { ...filters, ...changed });

  return {
    filters,
    /** The next tap, a moment later, adds to this one. */
    change: (changed: Partial<PhoneTargetFilters>) => replace(withChanges(changed), true),
    reset: () => replace(writeTargetFilters(query, readTargetFilters(new URLSearchParams()))),
    /** The text in the search field. */
    typed,
    type: (search: string) =>
      startTransition(() => {
        showTyped(search);
        replace(withChanges({ search }));
      }),
    mode: (query.get('view') === 'mapa' ? 'mapa' : 'grid') as TargetsMode,
    showAs(mode: TargetsMode) {
      const next = new URLSearchParams(query);
      next.set('view', mode);
      replace(next);
    },
  };
}

export type TargetsAddress = ReturnType<typeof useTargetsAddress>;
