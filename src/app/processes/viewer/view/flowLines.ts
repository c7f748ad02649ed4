/** The lines of a process as they are drawn: those that wait for each other run together. */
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
  /** It ends where it meets the others of its bundle. */
  isBranch: boolean;
  /** Where its label sits, and how wide that may become. */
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
