/*
 * Draws the connections as one SVG layer that ignores the pointer except along the lines. Shared
 * paths of bundled connections are painted first and the single lines after them, so the latter
 * lie on top. Highlighting and dimming are worked out from the selection, the hovered connection
 * and the focus in `view`, and a click on a line goes back through `view.act`. The two exported
 * functions hold these rules, so that other parts of the diagram can apply the same ones.
 */
import { useTheme } from '@mui/material';
import type { MouseEvent } from 'react';
import {
  buildArrowheads,
  type ConnectionHighlight,
  getBranchLineStyle,
  getConnectionLineStyle,
  getSharedLineStyle,
} from '../../drawing/connectionColours';
import { isUnauthorizedLoop } from '../view/flowIssues';
import type { FlowLine } from '../view/flowLines';
import type { FlowView } from '../view/useFlowDiagram';

export function getConnectionHighlight(
  { selected, hoveredId, focus }: FlowView,
  id: string,
): ConnectionHighlight {
  // A hovered connection looks like a selected one. Without a focus, it counts as neither upstream
  // nor downstream.
  return {
    isSelected: hoveredId === id || (selected?.kind === 'connection' && selected.item.id === id),
    isUpstream: focus?.upstream.has(id) ?? false,
    isDownstream: focus?.downstream.has(id) ?? false,
  };
}

/** Whether something is selected that doesn't include this connection. */
export function isConnectionDimmed({ selected, focus }: FlowView, id: string): boolean {
  // With a connection selected, all others are dimmed, even if they belong to the focus.
  if (selected?.kind === 'connection') return selected.item.id !== id;
  return focus !== null && !focus.upstream.has(id) && !focus.downstream.has(id);
}

/**
 * Arrowheads are defined once as markers, and the paths refer to them by id. Lines may reach
 * beyond the canvas size, which is why overflow stays visible.
 */
export function ConnectionLines({ view }: { view: FlowView }) {
  const { lines, geometry } = view;
  const { palette } = useTheme();
  return (
    <svg
      width={geometry.canvas.width}
      height={geometry.canvas.height}
      aria-hidden
      style={{ position: 'absolute', inset: 0, overflow: 'visible', pointerEvents: 'none' }}
    >
      <defs>
        {buildArrowheads(palette).map(({ id, size, tip, points, fill }) => (
          <marker
            key={id}
            id={id}
            markerWidth={size}
            markerHeight={size}
            refX={tip.x}
            refY={tip.y}
            orient="auto"
          >
            <polygon points={points} fill={fill} />
          </marker>
        ))}
      </defs>
      {lines.bundles.map(({ key, sharedPath, connections }) => {
        // A shared path stands for several connections, so it combines their states: a single
        // downstream connection is enough to choose the downstream arrowhead, but the path is
        // faint only if every connection in it is dimmed.
        const highlights = connections.map(({ id }) => getConnectionHighlight(view, id));
        // The width is then adapted to the zoom: a width of 2 stays 2px at zoom 1, becomes 2.4px
        // at 0.5, and at 0.1 is capped at 8px instead of 12px.
        const { stroke, width } = getSharedLineStyle(highlights);
        const leadsAway = highlights.some(({ isDownstream }) => isDownstream);
        const isFaint = connections.every(({ id }) => isConnectionDimmed(view, id));
        return (
          <path
            key={key}
            d={sharedPath}
            fill="none"
            stroke={stroke}
            style={{ strokeWidth: getZoomedLineWidth(width) }}
            markerEnd={leadsAway ? 'url(#arrow-downstream)' : 'url(#arrow-upstream)'}
            opacity={isFaint ? 0.4 : 1}
          />
        );
      })}
      {[...lines.byId.values()].map((line) => (
        <ConnectionLine key={line.connection.id} view={view} line={line} />
      ))}
    </svg>
  );
}

/** Keeps lines visible when zoomed out, but not so wide that their arrowheads cover the cards. */
const getZoomedLineWidth = (width: number) =>
  `clamp(${width}px, calc(${0.6 * width}px / var(--zoom)), ${4 * width}px)`;

/**
 * Draws the same path twice: a transparent wide one that takes the clicks, and a thin visible one.
 * The visible shapes inherit `pointerEvents: 'none'` from the SVG, so they don't block the wide
 * line although they lie above it. The wide line is 40px in the drawing at zoom 0.5, and stops
 * growing at 50px below zoom 0.4. End dots appear only if the path has `ends`.
 */
function ConnectionLine({ view, line }: { view: FlowView; line: FlowLine }) {
  const { geometry, selected, act } = view;
  const { connection, path, isBranch } = line;
  const { id } = connection;
  const { palette } = useTheme();
  const highlight = getConnectionHighlight(view, id);
  // Branches get no arrowhead. An unauthorized loop is styled as if it had no return lane, even if
  // the geometry assigned one.
  const look = isBranch
    ? { ...getBranchLineStyle(connection, highlight, palette), arrowhead: undefined }
    : getConnectionLineStyle(
        connection,
        highlight,
        isUnauthorizedLoop(connection) ? undefined : geometry.returnLaneOf.get(id),
        palette,
      );
  const { stroke, width, dash, arrowhead } = look;

  // A second click on the selected line clears the selection. The event stops here so that
  // handlers further out don't react to the same click.
  function toggle(event: MouseEvent) {
    event.stopPropagation();
    if (selected?.kind === 'connection' && selected.item.id === id) act.clear();
    else act.select({ kind: 'connection', id });
  }

  return (
    <g opacity={isConnectionDimmed(view, id) ? 0.4 : 1} style={{ transition: 'opacity 200ms' }}>
      {/* invisible wide line that is easy to touch at any zoom; keyboard users select its label */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the label is the button for the keyboard */}
      <path
        d={path.d}
        fill="none"
        stroke="transparent"
        style={{
          strokeWidth: 'calc(20px / max(var(--zoom), 0.4))',
          pointerEvents: 'stroke',
          cursor: 'pointer',
        }}
        onClick={toggle}
      />
      {path.ends && (
        <>
          <circle
            cx={path.ends.start.x}
            cy={path.ends.start.y}
            r={5}
            fill={stroke}
            stroke="#ffffff"
            strokeWidth={2}
          />
          <circle
            cx={path.ends.end.x}
            cy={path.ends.end.y}
            r={4.5}
            fill="#ffffff"
            stroke={stroke}
            strokeWidth={2}
          />
        </>
      )}
      <path
        d={path.d}
        fill="none"
        stroke={stroke}
        strokeDasharray={dash}
        markerEnd={arrowhead && `url(#${arrowhead})`}
        style={{ strokeWidth: getZoomedLineWidth(width), transition: 'stroke 200ms, stroke-width 200ms' }}
      />
    </g>
  );
}
