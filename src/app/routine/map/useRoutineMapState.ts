import { useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import type { Map as LeafletMap } from 'leaflet';
import { type Dispatch, useEffect, useReducer } from 'react';
import { isInAndroidApp } from '../../../boot/selectedServer';
import { registerBackLayer } from '../../core/exit/backNavigation';
import { COUNTRY_VIEW, useMap } from '../../core/map/useMap';
import { useTargetMarkers } from './markers/useTargetMarkers';
import { useMapViewport } from './useMapViewport';
import type { RoutineMapViewProps } from './work/mapItems';
import { type MapSelectionAction, mapSelectionReducer, NOTHING_SELECTED } from './work/mapSelection';
import type { MapTarget } from './work/mapTargets';
import { useVisibleMapItems } from './work/useVisibleMapItems';

/** Maximum share of a phone's map that the details of a target cover. */
export const SHEET_HEIGHT_RATIO = 0.62;

/** Heights in pixels at the map's lower edge: the credits with the legend, and the collapsed team panel. */
const LEGEND_HEIGHT = 76;
const TEAM_HEIGHT = 48;

/** State and actions of the worker's map, shared by its components. */
export function useRoutineMapState(props: RoutineMapViewProps) {
  const { viewStateKey, tab, words } = props;
  const [detail, dispatch] = useReducer(mapSelectionReducer, NOTHING_SELECTED);
  const work = useVisibleMapItems(props, detail);
  const { targets, selected, isClusterShown, isTeam } = work;
  const isCompact = useMediaQuery<Theme>((theme) => theme.breakpoints.down('md'));

  const { container, map } = useMap(COUNTRY_VIEW);
  const covered = LEGEND_HEIGHT + (isCompact && isTeam ? TEAM_HEIGHT : 0);
  const viewport = useMapViewport(map, targets, viewStateKey, covered);
  useTargetMarkers(map, { targets, selectedId: selected?.id, tab, targetWords: words.targets, dispatch });

  const isDetailOpen = selected !== null || isClusterShown;
  useCloseMapDetailsOnTap(map, isDetailOpen, dispatch);

  return {
    ...props,
    ...work,
    isCompact,
    isDetailOpen,
    /** Changes when another target or cluster is opened. */
    openedKey: isClusterShown ? 'cluster' : (selected?.id ?? ''),
    container,
    map,
    camera: viewport,

    closeDetail: () => dispatch({ type: 'detailClosed' }),
    returnToCluster: () => dispatch({ type: 'returnedToCluster' }),
    openTarget(target: MapTarget, isFromCluster: boolean) {
      dispatch({ type: 'targetOpened', targetId: target.id, isFromCluster });
      viewport.centreOn(target, isCompact ? SHEET_HEIGHT_RATIO : 0);
    },
    toggleAssignee(key: string) {
      viewport.followTargets();
      dispatch({ type: 'assigneeToggled', key });
    },
    toggleHighlight(key: string) {
      viewport.followTargets();
      dispatch({ type: 'highlightToggled', key, opensTargets: isCompact });
    },
  };
}

/** Closes the details on a tap on the map, or with the phone's back button. */
function useCloseMapDetailsOnTap(
  map: LeafletMap | null,
  isOpen: boolean,
  dispatch: Dispatch<MapSelectionAction>,
) {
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

export type RoutineMapState = ReturnType<typeof useRoutineMapState>;
