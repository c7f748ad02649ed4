import { useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import type { Map as LeafletMap } from 'leaflet';
import { type Dispatch, useEffect, useReducer } from 'react';
import { isInAndroidApp } from '../../../boot/selectedServer';
import { registerBackLayer } from '../../core/exit/backNavigation';
import { COUNTRY_VIEW, useMap } from '../../core/map/useMap';
import { useWorkMarkers } from './markers/useWorkMarkers';
import { useCamera } from './useCamera';
import { type MapDetailAction, mapDetailReducer, NO_DETAIL } from './work/mapDetail';
import type { RoutineMapViewProps } from './work/mapItems';
import type { MapTarget } from './work/mapTargets';
import { useShownWork } from './work/useShownWork';

/** Maximum share of a phone's map that the details of a target cover. */
export const SHEET_PART = 0.62;

/** Heights in pixels at the map's lower edge: the credits with the legend, and the collapsed team panel. */
const LEGEND_HEIGHT = 76;
const TEAM_HEIGHT = 48;

/** State and actions of the worker's map, shared by its components. */
export function useRoutineMap(props: RoutineMapViewProps) {
  const { listName, tab, words } = props;
  const [detail, dispatch] = useReducer(mapDetailReducer, NO_DETAIL);
  const work = useShownWork(props, detail);
  const { targets, selected, isClusterShown, isTeam } = work;
  const isCompact = useMediaQuery<Theme>((theme) => theme.breakpoints.down('md'));

  const { container, map } = useMap(COUNTRY_VIEW);
  const covered = LEGEND_HEIGHT + (isCompact && isTeam ? TEAM_HEIGHT : 0);
  const camera = useCamera(map, targets, listName, covered);
  useWorkMarkers(map, { targets, selectedId: selected?.id, tab, targetWords: words.targets, dispatch });

  const isDetailOpen = selected !== null || isClusterShown;
  useDetailClosing(map, isDetailOpen, dispatch);

  return {
    ...props,
    ...work,
    isCompact,
    isDetailOpen,
    /** Changes when another target or cluster is opened. */
    openedKey: isClusterShown ? 'cluster' : (selected?.id ?? ''),
    container,
    map,
    camera,

    closeDetail: () => dispatch({ type: 'detailClosed' }),
    returnToCluster: () => dispatch({ type: 'returnedToCluster' }),
    openTarget(target: MapTarget, isFromCluster: boolean) {
      dispatch({ type: 'targetOpened', targetId: target.id, isFromCluster });
      camera.centreOn(target, isCompact ? SHEET_PART : 0);
    },
    toggleAssignee(key: string) {
      camera.follow();
      dispatch({ type: 'assigneeToggled', key });
    },
    toggleHighlight(key: string) {
      camera.follow();
      dispatch({ type: 'highlightToggled', key, opensTargets: isCompact });
    },
  };
}

/** Closes the details on a tap on the map, or with the phone's back button. */
function useDetailClosing(map: LeafletMap | null, isOpen: boolean, dispatch: Dispatch<MapDetailAction>) {
  useEffect(() => {
    if (!map || !isOpen) return;
    const close = () => dispatch({ type: 'detailClosed' });
    map.on('click', close);
    const unregister = isInAndroidApp() ? registerBackLayer(close) : undefined;
    return () => {
      map.off('click', close);
      unregister?.();
    };
  }, [map, isOpen, dispatch]);
}

export type RoutineMap = ReturnType<typeof useRoutineMap>;
