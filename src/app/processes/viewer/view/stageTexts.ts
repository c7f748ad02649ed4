/**
 * Texts for the two stages of a connection. In a process, stages only have a name; in a chain of forms, also a code.
 */
import type { FlowConnection } from '../../../../form/records/processRecords';

type Named = Partial<
  Pick<FlowConnection, 'origem_codigo' | 'origem_nome' | 'destino_codigo' | 'destino_nome'>
>;
export type End = 'origem' | 'destino';

const UNKNOWN = 'Não informado';

/** Returns code and name, such as "VISITA (Anotação de visita)". */
export function formatStageName(ends: Named, end: End): string {
  const [code, name] = [ends[`${end}_codigo`], ends[`${end}_nome`]];
  return code && name ? `${code} (${name})` : code || name || UNKNOWN;
}

/** Returns code and name, such as "VISITA — Anotação de visita". */
export const formatStageTitle = (ends: Named, end: End): string =>
  [ends[`${end}_codigo`], ends[`${end}_nome`]].filter(Boolean).join(' — ') || UNKNOWN;

/** Returns the code, such as "VISITA", or else the name. */
export const getStageCodeOrName = (ends: Named, end: End): string =>
  ends[`${end}_codigo`] || ends[`${end}_nome`] || UNKNOWN;
