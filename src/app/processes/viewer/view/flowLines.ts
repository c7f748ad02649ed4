/** Lines and labels of a process diagram. Connections that wait for each other are joined. */
import type { FlowConnection, FlowGraph } from '../../../../form/records/processRecords';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import {
  type BundleDrawing,
  bundleDrawing,
  type ConnectionPath,
  connectionPath,
  labelRoom,
} from '../../drawing/connectionPaths';
import { labelWidth, shortLabel } from '../../drawing/flowLabels';
import type { Bundle, FlowGeometry } from '../../drawing/geometry';
import { labelPlacer } from '../../drawing/labelPlacer';
import type { Point } from '../../drawing/placement';

export interface FlowLine {
  connection: FlowConnection;
  path: ConnectionPath;
  /** Whether the line ends where it joins others. */
  isBranch: boolean;
  /** Position of the label, and its largest width. */
  label: Point;
  room: number;
}

export interface FlowLines {
  byId: ReadonlyMap<string, FlowLine>;
  bundles: readonly (BundleDrawing & Bundle)[];
}

export function flowLines(graph: FlowGraph, geometry: FlowGeometry, words: PortalWords): FlowLines {
  const bundles = geometry.bundles.flatMap((bundle) => {
    const drawing = bundleDrawing(bundle, geometry);
    return drawing ? [{ ...bundle, ...drawing }] : [];
  });
  const branches = new Map(bundles.flatMap((bundle) => [...bundle.branches]));
  const placeLabel = labelPlacer([...geometry.boxes.values()]);
  const lines = graph.arestas.flatMap((connection): FlowLine[] => {
    const isBranch = geometry.bundled.has(connection.id);
    const path = isBranch ? branches.get(connection.id) : connectionPath(connection, geometry);
    if (!path) return [];
    const text = shortLabel(connection, words, geometry.returnLaneOf.get(connection.id));
    const room = labelRoom(connection, geometry, graph.modo === 'local');
    const label = placeLabel(path, Math.min(room, labelWidth(text)));
    return [{ connection, path, isBranch, label, room }];
  });
  return { byId: new Map(lines.map((line) => [line.connection.id, line])), bundles };
}
