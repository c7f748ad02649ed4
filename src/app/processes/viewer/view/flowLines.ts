/** Lines and labels of a process diagram. Connections that wait for each other are joined. */
import type { FlowConnection, FlowGraph } from '../../../../form/records/processRecords';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import {
  type BundlePaths,
  buildConnectionPath,
  buildJoinedConnectionPaths,
  type ConnectionPath,
  getMaxLabelWidth,
} from '../../drawing/connectionPaths';
import { estimateLabelWidth, getConnectionLabel } from '../../drawing/flowLabels';
import type { Bundle, FlowGeometry } from '../../drawing/geometry';
import { createLabelPositionFinder } from '../../drawing/labelPositionFinder';
import type { Point } from '../../drawing/placement';

export interface FlowLine {
  connection: FlowConnection;
  path: ConnectionPath;
  /** Whether the line ends where it joins others. */
  isBranch: boolean;
  /** Position of the label, and its largest width. */
  label: Point;
  /**
   * The upper limit from the geometry, not the width of the text, which is only estimated while
   * placing the label.
   */
  maxLabelWidth: number;
}

export interface FlowLines {
  /**
   * Lacks connections for which no path could be built, so a lookup by id can give undefined.
   */
  byId: ReadonlyMap<string, FlowLine>;
  bundles: readonly (BundlePaths & Bundle)[];
}

export function buildFlowLines(graph: FlowGraph, geometry: FlowGeometry, words: PortalWords): FlowLines {
  // A bundle without a drawing is dropped. Its connections then have no entry in `branches`, and
  // as they still count as bundled, they get no line of their own either.
  const bundles = geometry.bundles.flatMap((bundle) => {
    const drawing = buildJoinedConnectionPaths(bundle, geometry);
    return drawing ? [{ ...bundle, ...drawing }] : [];
  });
  const branches = new Map(bundles.flatMap((bundle) => [...bundle.branches]));
  const placeLabel = createLabelPositionFinder([...geometry.boxes.values()]);
  const lines = graph.arestas.flatMap((connection): FlowLine[] => {
    // Bundled connections must take their path from the joint drawing; building a separate one
    // would ignore the point where they join.
    const isBranch = geometry.bundled.has(connection.id);
    const path = isBranch ? branches.get(connection.id) : buildConnectionPath(connection, geometry);
    if (!path) return [];
    const text = getConnectionLabel(connection, words, geometry.returnLaneOf.get(connection.id));
    const maxLabelWidth = getMaxLabelWidth(connection, geometry, graph.modo === 'local');
    // Reserves no more room than the text needs: with a limit of 200 and an estimate of 120, the
    // label is placed as 120 wide.
    const label = placeLabel(path, Math.min(maxLabelWidth, estimateLabelWidth(text)));
    return [{ connection, path, isBranch, label, maxLabelWidth }];
  });
  return { byId: new Map(lines.map((line) => [line.connection.id, line])), bundles };
}
