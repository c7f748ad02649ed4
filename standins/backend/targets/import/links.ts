/** What the cells of a row make of the people who are linked to a target. */
import type { TargetImportMode } from '../../../../src/client/records/targetImport';
import { isClearMark } from '../../http/recordImport';
import type { TargetMembers } from '../saving';

type Links = TargetMembers['responsaveis'];

/** The parts of a cell; undefined for a blank one, which changes nothing. */
export function cellParts(cell: string | null): string[] | undefined {
  if (cell === null) return undefined;
  if (isClearMark(cell)) return [];
  return cell
    .split(';')
    .map((part) => part.trim())
    .filter(Boolean);
}

/** Whoever was the principal stays responsible beside the new one; null leaves the place empty. */
export function withPrincipal(links: Links, principal: string | null): Links {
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

/** The people beside the principal. Those out of the caller's reach stay in both modes. */
export function withOthers(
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
