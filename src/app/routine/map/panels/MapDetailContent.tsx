/*
 * Chooses and renders the details of what is selected on the map, for both the side panel and the
 * phone's sheet. A cluster leads to a list of its targets, and a target leads to a card for each
 * of its items. In compact mode the headings, status chips and directions are left out here,
 * because the sheet shows them above this content. `clusterTargets` stays available while one of
 * its targets is open, which is how the way back to the cluster is found.
 */
import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import PlaceIcon from '@mui/icons-material/Place';
import { Box, Button, Stack, Typography } from '@mui/material';
import { inflect } from '../../../../text/words/agreement';
import { ActionButton } from '../../../core/widgets/ActionButton';
import type { RoutineMapState } from '../useRoutineMapState';
import type { MapTarget } from '../work/mapTargets';
import { TWO_LINE_CLAMP } from './cardStyles';
import { DirectionsButton } from './DirectionsButton';
import { ExecutionOrReviewCard } from './ExecutionOrReviewCard';
import { TargetList } from './targets/TargetList';
import { TargetStatusChips } from './targets/TargetStatusChips';

/** Shows the targets of the selected cluster, or the executions and reviews at the selected target. */
export function MapDetailContent({ view }: { view: RoutineMapState }) {
  // The cluster is tested first, so its list wins even if a target is also selected. With neither,
  // nothing is rendered.
  if (view.isClusterShown) return <ClusterTargetList view={view} />;
  return view.selected && <SelectedTargetCards view={view} target={view.selected} />;
}

/**
 * Exported so that the sheet's heading and the panel's heading use the same words and count.
 */
export const getClusterHeading = ({ words, clusterTargets }: RoutineMapState) =>
  `${words.Targets} neste agrupamento (${clusterTargets.length})`;

function ClusterTargetList({ view }: { view: RoutineMapState }) {
  return (
    <Stack spacing={1}>
      {!view.isCompact && <MapPanelHeading>{getClusterHeading(view)}</MapPanelHeading>}
      <TargetList
        view={view}
        label={`${view.words.Targets} ${inflect('agrupadas', view.words.Targets)}`}
        targets={view.clusterTargets}
        isFromCluster
      />
    </Stack>
  );
}

/**
 * Item keys combine kind and id, so an execution and a review with the same id don't collide.
 */
function SelectedTargetCards({ view, target }: { view: RoutineMapState; target: MapTarget }) {
  // More than one cluster target means that this target was reached through a cluster. Only then
  // does the compact layout need a way back, since closing is done by the sheet's own button.
  const { isCompact, clusterTargets, words, returnToCluster } = view;
  return (
    <Stack spacing={1} sx={{ bgcolor: '#F3F5F7', borderRadius: 1, p: 1 }}>
      {isCompact && clusterTargets.length > 1 && (
        <Button startIcon={<ArrowBackIcon />} onClick={returnToCluster} sx={{ alignSelf: 'flex-start' }}>
          Voltar à lista de {words.targets}
        </Button>
      )}
      {!isCompact && (
        <>
          <SelectedTargetHeader view={view} target={target} />
          <TargetStatusChips view={view} target={target} />
        </>
      )}
      {target.items.map((item) => (
        <ExecutionOrReviewCard key={`${item.kind} ${item.id}`} view={view} item={item} />
      ))}
    </Stack>
  );
}

function SelectedTargetHeader({ view, target }: { view: RoutineMapState; target: MapTarget }) {
  const { words, clusterTargets } = view;
  // Decides both the label and the action of the back button: to the cluster's list if there is
  // one, otherwise out of the details to the panel's general list.
  const isFromCluster = clusterTargets.length > 1;
  return (
    <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
      <ActionButton
        label={`Voltar à lista de ${words.Targets}${isFromCluster ? ' do agrupamento' : ''}`}
        onClick={isFromCluster ? view.returnToCluster : view.closeDetail}
      >
        <ArrowBackIcon />
      </ActionButton>
      <PlaceIcon color="primary" />
      <Box sx={{ flex: 1, minWidth: 0 }}>
        <MapPanelHeading>{target.nome}</MapPanelHeading>
        <Typography variant="caption" color="textSecondary">
          {target.codigo_externo}
        </Typography>
      </Box>
      <DirectionsButton target={target} label={`Como chegar a ${words.target} ${target.nome}`} />
    </Stack>
  );
}

/**
 * Takes plain text only and renders an `h2` that is cut after two lines, so long target names
 * can't push the content away.
 */
export function MapPanelHeading({ children }: { children: string }) {
  return (
    <Typography
      component="h2"
      variant="subtitle1"
      sx={{ ...TWO_LINE_CLAMP, fontWeight: 700, lineHeight: 1.3 }}
    >
      {children}
    </Typography>
  );
}
