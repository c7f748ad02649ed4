/** The lines of a process as they are drawn: those that wait for each other run together. */
import type { FlowConnection } from '../../../../form/records/processRecords';
import {
  type BundleDrawing,
  bundleDrawing,
  type ConnectionPath,
  connectionPath,
} from '../../drawing/connectionPaths';
import type { Bundle, FlowGeometry } from '../../drawing/geometry';

export interface FlowLine {
  connection: FlowConnection;
  path: ConnectionPath;
  /** It ends where it meets the others of its bundle. */
  isBranch: boolean;
}

export interface FlowLines {
  byId: ReadonlyMap<string, FlowLine>;
  bundles: readonly (BundleDrawing & Bundle)[];
}

export function flowLines(connections: readonly FlowConnection[], geometry: FlowGeometry): FlowLines {
  const bundles = geometry.bundles.flatMap((bundle) => {
    const drawing = bundleDrawing(bundle, geometry);
    return drawing ? [{ ...bundle, ...drawing }] : [];
  });
  const branches = new Map(bundles.flatMap((bundle) => [...bundle.branches]));
  const lines = connections.flatMap((connection) => {
    const isBranch = geometry.bundled.has(connection.id);
    const path = isBranch ? branches.get(connection.id) : connectionPath(connection, geometry);
    return path ? [{ connection, path, isBranch }] : [];
  });
  return { byId: new Map(lines.map((line) => [line.connection.id, line])), bundles };
}
