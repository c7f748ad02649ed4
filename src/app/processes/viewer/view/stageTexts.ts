/** What the ends of a connection are called. Stages of a process have no code, those of a chain of forms have both. */
import type { FlowConnection } from '../../../../form/records/processRecords';

type Named = Partial<
  Pick<FlowConnection, 'origem_codigo' | 'origem_nome' | 'destino_codigo' | 'destino_nome'>
>;
export type End = 'origem' | 'destino';

const UNKNOWN = 'Não informado';

/** "VISITA (Anotação de visita)" */
export function stageText(ends: Named, end: End): string {
  const [code, name] = [ends[`${end}_codigo`], ends[`${end}_nome`]];
  return code && name ? `${code} (${name})` : code || name || UNKNOWN;
}

/** "VISITA — Anotação de visita", on a line of its own. */
export const stageLine = (ends: Named, end: End): string =>
  [ends[`${end}_codigo`], ends[`${end}_nome`]].filter(Boolean).join(' — ') || UNKNOWN;

/** "VISITA", where the rest is known. */
export const stageCode = (ends: Named, end: End): string =>
  ends[`${end}_codigo`] || ends[`${end}_nome`] || UNKNOWN;
