import { useQueryClient } from '@tanstack/react-query';
import { Suspense } from 'react';
import { lazyComponent } from '../../core/lazyLoading/lazyComponent';
import { invalidateAfterChange } from '../../core/saving/invalidateAfterChange';
import type { RoutineMapItem } from '../map/work/mapItems';
import { LoadingPanel } from './notices/ObstacleView';
import { listName, type Visit } from './Visit';

const RoutineMapView = lazyComponent(() => import('../map/RoutineMapView'), 'RoutineMapView');

interface RoutineMapProps {
  visit: Visit;
  items: RoutineMapItem[];
  isRefreshing: boolean;
}

/** Shows the executions or reviews of a tab on a map. */
export function RoutineMap({ visit, items, isRefreshing }: RoutineMapProps) {
  const { address, lists, words } = visit;
  const cache = useQueryClient();
  return (
    <Suspense fallback={<LoadingPanel label="Carregando mapa" />}>
      <RoutineMapView
        listName={listName(visit)}
        items={items}
        onShowList={() => address.change({ view: 'lista' })}
        onRefresh={() => invalidateAfterChange(cache, 'routine')}
        isRefreshing={isRefreshing}
        words={words}
        tab={address.tab}
        scope={lists.scope}
      />
    </Suspense>
  );
}
