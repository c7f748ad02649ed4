/** What is selected on the map: a target, a cluster or team members. */
export interface MapSelection {
  targetId: string | null;
  /** The targets of the cluster that was pressed last. */
  clusterIds: string[];
  isClusterListOpen: boolean;
  expandedKeys: string[];
  /** The team member whose targets alone are shown on the map. */
  highlightedKey: string | null;
}

export const NOTHING_SELECTED: MapSelection = {
  targetId: null,
  clusterIds: [],
  isClusterListOpen: false,
  expandedKeys: [],
  highlightedKey: null,
};

export type MapSelectionAction =
  | { type: 'detailClosed' }
  | { type: 'markerPressed'; targetId: string }
  | { type: 'clusterPressed'; targetIds: string[] }
  /** Zooming in hasn't separated the targets of the pressed cluster. */
  | { type: 'clusterStayedTogether' }
  | { type: 'targetOpened'; targetId: string; isFromCluster: boolean }
  | { type: 'returnedToCluster' }
  | { type: 'assigneeToggled'; key: string }
  /** `opensTargets` also expands the team member's list of targets, as on phones. */
  | { type: 'highlightToggled'; key: string; opensTargets: boolean };

const CLOSED = { targetId: null, clusterIds: [], isClusterListOpen: false };

export function mapSelectionReducer(state: MapSelection, action: MapSelectionAction): MapSelection {
  const { expandedKeys, highlightedKey } = state;
  switch (action.type) {
    case 'detailClosed':
      return { ...state, ...CLOSED };
    case 'markerPressed':
      return { ...state, ...CLOSED, targetId: action.targetId };
    case 'clusterPressed':
      return { ...state, ...CLOSED, clusterIds: action.targetIds };
    case 'targetOpened': {
      const clusterIds = action.isFromCluster ? state.clusterIds : [];
      return { ...state, ...CLOSED, clusterIds, targetId: action.targetId };
    }
    case 'clusterStayedTogether':
      // ignored if the user has opened or closed something else during the zoom animation
      if (state.targetId || state.clusterIds.length === 0) return state;
      return { ...state, isClusterListOpen: true };
    case 'returnedToCluster':
      return { ...state, targetId: null, isClusterListOpen: true };
    case 'assigneeToggled': {
      const { key } = action;
      if (!expandedKeys.includes(key)) {
        return { ...state, ...CLOSED, expandedKeys: [...expandedKeys, key], highlightedKey: key };
      }
      return {
        ...state,
        ...CLOSED,
        expandedKeys: expandedKeys.filter((expanded) => expanded !== key),
        highlightedKey: highlightedKey === key ? null : highlightedKey,
      };
    }
    case 'highlightToggled': {
      const { key, opensTargets } = action;
      if (highlightedKey === key) return { ...state, ...CLOSED, highlightedKey: null };
      const isNew = opensTargets && !expandedKeys.includes(key);
      return {
        ...state,
        ...CLOSED,
        highlightedKey: key,
        expandedKeys: isNew ? [...expandedKeys, key] : expandedKeys,
      };
    }
  }
}
