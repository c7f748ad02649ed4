/*
 * Draws the content of the diagram from a single `FlowView`: the connection lines first, then the
 * labels of junctions, then the stages. Lines and target actions are grouped by the stage they
 * start from, so that each pass over `graph.nos` can look up what belongs to its card by id.
 * Positions come ready-made from `geometry` and `lines`. The selection, hover and focus in the
 * view decide how cards and labels stand out. Of the camera, only whether the zoom is below a
 * threshold is read here.
 */
import { Box } from '@mui/material';
import { Fragment, useMemo, useSyncExternalStore } from 'react';
import { groupBy } from '../../../../text/data/groupBy';
import { inflect } from '../../../../text/words/agreement';
import type { FlowLine } from '../view/flowLines';
import type { FlowView } from '../view/useFlowDiagram';
import { ConnectionLabel } from './ConnectionLabel';
import { ConnectionLines, getConnectionHighlight, isConnectionDimmed } from './ConnectionLines';
import { StageCard } from './stage/StageCard';
import { getStageRelationToSelection } from './stage/stageBorder';

/** Zoom below which the labels of connections aren't readable. */
const READABLE_LABEL_ZOOM = 0.7;

/** Renders each stage followed by the labels of its outgoing connections, which is also the order of the Tab key. */
export function FlowDiagram({ view }: { view: FlowView }) {
  const { graph, words, geometry, lines, issues, camera, selected, act } = view;
  // The snapshot is a boolean, so moving the diagram or zooming from 0.9 to 0.75 renders nothing
  // here; going from 0.72 to 0.68 does. Returning the view itself would render the whole diagram
  // at each change of the camera.
  const isSmall = useSyncExternalStore(camera.subscribe, () => camera.getView().zoom < READABLE_LABEL_ZOOM);
  const leaving = useMemo(
    () => groupBy(lines.byId.values(), ({ connection }) => connection.origem_id),
    [lines],
  );
  // `StageCard` compares this prop by identity. Without the memo, new arrays would make each card
  // that has target actions render again.
  const targetActions = useMemo(() => groupBy(graph.acoes_alvo, ({ origem_id }) => origem_id), [graph]);
  return (
    <>
      <ConnectionLines view={view} />
      {lines.bundles.map((bundle) => (
        <JunctionLabel key={bundle.key} view={view} bundle={bundle} />
      ))}
      {graph.nos.map((stage) => {
        const { id } = stage;
        // A stage without a box gets no card, but the labels of its outgoing connections are still
        // rendered.
        const place = geometry.boxes.get(id);
        return (
          <Fragment key={id}>
            {place && (
              <StageCard
                {...{ stage, place, geometry, selected, words, act }}
                mark={issues.marks.get(id)}
                alerts={issues.alertsByStage.get(id)}
                targetActions={targetActions.get(id)}
                relation={getStageRelationToSelection(view, id)}
              />
            )}
            {leaving.get(id)?.map((line) => (
              <LineLabel key={line.connection.id} view={view} line={line} isSmall={isSmall} />
            ))}
          </Fragment>
        );
      })}
    </>
  );
}

/**
 * Joins the fixed layout of a line with the current state of the view. A branch label keeps its
 * full text at any zoom, as `isSmall` is passed on only if the line isn't a branch.
 */
function LineLabel({ view, line, isSmall }: { view: FlowView; line: FlowLine; isSmall: boolean }) {
  const { geometry, words, selected, hoveredId, act } = view;
  const { connection, label, maxLabelWidth, isBranch } = line;
  const { id } = connection;
  const { isUpstream, isDownstream } = getConnectionHighlight(view, id);
  return (
    <ConnectionLabel
      {...{ connection, isBranch, words, act }}
      isSmall={isSmall && !isBranch}
      {...label}
      maxWidth={maxLabelWidth}
      lane={geometry.returnLaneOf.get(id)}
      isSelected={selected?.kind === 'connection' && selected.item.id === id}
      isHovered={hoveredId === id}
      isHighlighted={isUpstream || isDownstream}
      isDimmed={isConnectionDimmed(view, id)}
    />
  );
}

/** Label at the point where connections join that wait for each other. */
function JunctionLabel({ view, bundle }: { view: FlowView; bundle: FlowView['lines']['bundles'][number] }) {
  const { words, focus } = view;
  const { junction, connections } = bundle;
  // One connection in the focus is enough to highlight the junction. Without a focus this is
  // false, but the opacity stays at 1; the label fades to 0.45 only if there is a focus and none
  // of its connections belongs to it.
  const isHighlighted = connections.some(({ id }) => focus?.upstream.has(id) || focus?.downstream.has(id));
  return (
    <Box
      style={{ left: junction.x, top: junction.y, opacity: focus && !isHighlighted ? 0.45 : 1 }}
      sx={{
        position: 'absolute',
        zIndex: 4,
        transform: 'translate(-50%, -50%) scale(0.88)',
        px: '9px',
        border: '1.5px solid',
        borderColor: isHighlighted ? 'primary.main' : '#cbd5e1',
        borderRadius: '12px',
        font: '600 11px/20px "Inter Variable", sans-serif',
        whiteSpace: 'nowrap',
        bgcolor: 'background.paper',
        pointerEvents: 'none',
        '[data-far] &': { display: 'none' },
      }}
    >
      Aguardar {inflect('todas', words.executions)}
    </Box>
  );
}
