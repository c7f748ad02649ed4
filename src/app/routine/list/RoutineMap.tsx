/*
 * Shows the list's items on a map whose code is loaded only when the map is first rendered, with a
 * loading panel meanwhile. Going back to the list changes the `view` in the URL state, and a
 * refresh invalidates the cached `routine` queries instead of fetching here; `isRefreshing` comes
 * back from the parent.
 */
import { useQueryClient } from '@tanstack/react-query';
import { Suspense } from 'react';
import { lazyComponent } from '../../core/lazyLoading/lazyComponent';
import { invalidateQueriesAfterChange } from '../../core/saving/invalidateQueriesAfterChange';
import type { RoutineMapItem } from '../map/work/mapItems';
import { LoadingPanel } from './notices/TabLoadingOrFailure';
import { getListViewStateKey, type PageState } from './PageState';

/**
 * Created once at module level: a lazy component created during render would be a new type each
 * time and lose the map's state.
 */
const RoutineMapView = lazyComponent(() => import('../map/RoutineMapView'), 'RoutineMapView');

interface RoutineMapProps {
  pageState: PageState;
  items: RoutineMapItem[];
  isRefreshing: boolean;
}

export function RoutineMap({ pageState, items, isRefreshing }: RoutineMapProps) {
  const { urlState, lists, words } = pageState;
  const cache = useQueryClient();
  return (
    <Suspense fallback={<LoadingPanel label="Carregando mapa" />}>
      <RoutineMapView
        viewStateKey={getListViewStateKey(pageState)}
        items={items}
        onShowList={() => urlState.change({ view: 'lista' })}
        onRefresh={() => invalidateQueriesAfterChange(cache, 'routine')}
        isRefreshing={isRefreshing}
        words={words}
        tab={urlState.tab}
        scope={lists.scope}
      />
    </Suspense>
  );
}
