/** Applies the cells of an import row to the users who are responsible for a target. */
import type { TargetImportMode } from '../../../../src/client/records/targetImport';
import { isClearMark } from '../../http/recordImport';
import type { TargetMembers } from '../saving';

type Links = TargetMembers['responsaveis'];

/** Splits a cell at its semicolons. Returns undefined for a blank cell, which changes nothing. */
export function splitCell(cell: string | null): string[] | undefined {
  if (cell === null) return undefined;
  if (isClearMark(cell)) return [];
  return cell
    .split(';')
    .map((part) => part.trim())
    .filter(Boolean);
}

/** Sets the main responsible user, beside whom the former one stays responsible. Null removes the main one. */
export function withMainResponsible(links: Links, principal: string | null): Links {
  const rest = links.filter(
    ({ usuario_id, papel }) => papel === 'APOIO' || (papel === 'CORRESPONSAVEL' && usuario_id !== principal),
  );
  if (principal === null) return rest;
  const former = links.find(({ papel }) => papel === 'PRINCIPAL')?.usuario_id ?? principal;
  const isGone = former !== principal && !rest.some(({ usuario_id }) => usuario_id === former);
  return [
    { usuario_id: principal, papel: 'PRINCIPAL' },
    ...rest,
    ...(isGone ? [{ usuario_id: former, papel: 'CORRESPONSAVEL' as const }] : []),
  ];
}

/** Adds or replaces the users beside the main responsible one. Those whom the caller may not unlink always stay. */
export function withOtherResponsibles(
  links: Links,
  others: string[],
  mode: TargetImportMode,
  mayUnlink: (userId: string) => boolean,
): Links {
  const kept = links.filter(
    ({ usuario_id, papel }) =>
      mode === 'ADICIONAR' || papel === 'PRINCIPAL' || others.includes(usuario_id) || !mayUnlink(usuario_id),
  );
  const added = others.filter((id) => !kept.some(({ usuario_id }) => usuario_id === id));
  return [...kept, ...added.map((usuario_id) => ({ usuario_id, papel: 'CORRESPONSAVEL' as const }))];
}
