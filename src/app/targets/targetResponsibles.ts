/**
 * The users responsible for a target. A link holds a user and a role. There is at most one principal, who can't be
 * co-responsible as well. Every responsible user can also have the support role.
 */
import type { TargetResponsibleLink, TargetSave } from '../../client/records/target';
import { ROUTINE_TEXT_COLLATOR } from '../../text/collation';
import { isFormDirty, mergeSelectedOptions } from '../core/saving/edits/edits';

type Responsible = Omit<TargetResponsibleLink, 'vigente_ate'>;

export interface WithResponsibles {
  responsaveis: Responsible[];
}

export const isPrincipal = ({ papel }: Pick<Responsible, 'papel'>): boolean => papel === 'PRINCIPAL';

/** Sorts the principal first, then by `members`, then by id, so that the order never changes. */
function sortResponsibles(links: Iterable<Responsible>, members: ('nome' | 'codigo_identificacao')[]) {
  return [...links].sort((a, b) => {
    let order = Number(isPrincipal(b)) - Number(isPrincipal(a));
    for (const member of members) order ||= ROUTINE_TEXT_COLLATOR.compare(a[member] ?? '', b[member] ?? '');
    return order || (a.usuario_id < b.usuario_id ? -1 : 1);
  });
}

/** Returns one link per user, the principal first. If a user has several links, the one as principal is used. */
export function activeTargetResponsibles(target: WithResponsibles | null): Responsible[] {
  const people = new Map<string, Responsible>();
  for (const link of target?.responsaveis ?? []) {
    if (isPrincipal(link) || !people.has(link.usuario_id)) people.set(link.usuario_id, link);
  }
  return sortResponsibles(people.values(), ['nome']);
}

/** Such as "Responsável: Ana" or "Responsáveis: Ana +2"; null if there are none. */
export function responsiblesLabel(
  target: WithResponsibles,
  singular = 'Responsável',
  plural = 'Responsáveis',
): string | null {
  const [first, ...others] = activeTargetResponsibles(target);
  if (!first) return null;
  const name = first.nome || first.codigo_identificacao || first.usuario_id;
  return others.length > 0 ? `${plural}: ${name} +${others.length}` : `${singular}: ${name}`;
}

/** Returns the first link of each user, for lists that show codes and roles. */
export function displayedTargetResponsibles({ responsaveis }: WithResponsibles): Responsible[] {
  const links = new Map(responsaveis.toReversed().map((link) => [link.usuario_id, link]));
  return sortResponsibles(links.values(), ['nome', 'codigo_identificacao']);
}

/** A link in the values of the target form. */
export type ResponsibleChoice = TargetSave['responsaveis'][number];

/** Removes links with the same user and role. The last duplicate takes the first one's place in the list. */
export function uniqueResponsibles(links: ResponsibleChoice[]): ResponsibleChoice[] {
  return [...new Map(links.map((link) => [`${link.papel} ${link.usuario_id}`, link])).values()];
}

export function orderResponsiblesBy(links: ResponsibleChoice[], userIds: string[]): ResponsibleChoice[] {
  const place = (link: ResponsibleChoice) => {
    const index = userIds.indexOf(link.usuario_id);
    return index < 0 ? userIds.length : index;
  };
  return links.toSorted((a, b) => place(a) - place(b));
}

export function addCoResponsible(links: ResponsibleChoice[], userId: string): ResponsibleChoice[] {
  const isLinked = links.some((link) => link.usuario_id === userId);
  return isLinked ? links : [...links, { usuario_id: userId, papel: 'CORRESPONSAVEL' }];
}

export function removeResponsible(links: ResponsibleChoice[], userId: string): ResponsibleChoice[] {
  return links.filter((link) => link.usuario_id !== userId);
}

export function uniqueResponsibleIds(links: ResponsibleChoice[]): string[] {
  return [...new Set(links.map((link) => link.usuario_id))];
}

export function responsibleIdsPrincipalFirst(links: ResponsibleChoice[]): string[] {
  return uniqueResponsibleIds([...links.filter(isPrincipal), ...links]);
}

/** Makes the user the principal, or takes the role away if they have it. The order of users stays. */
export function setPrincipalResponsible(links: ResponsibleChoice[], userId: string): ResponsibleChoice[] {
  const formerPrincipals = links.filter(isPrincipal).map((link) => link.usuario_id);
  let next = links.filter((link) => !isPrincipal(link));
  // former principals stay responsible, even without another role
  for (const former of formerPrincipals) next = addCoResponsible(next, former);
  if (!formerPrincipals.includes(userId)) {
    next = next.filter((link) => link.usuario_id !== userId || link.papel === 'APOIO');
    next.push({ usuario_id: userId, papel: 'PRINCIPAL' });
  }
  return orderResponsiblesBy(uniqueResponsibles(next), uniqueResponsibleIds(links));
}

/**
 * Three-way merge of the links to responsible users. Takes the links in `chosen` for users edited since `before`, and
 * the stored links for all others. A principal selected by the user replaces any other.
 */
export function mergeResponsibles(
  now: ResponsibleChoice[],
  before: ResponsibleChoice[],
  chosen: ResponsibleChoice[],
): ResponsibleChoice[] {
  const linksOf = (links: ResponsibleChoice[], id: string) =>
    links.filter(({ usuario_id }) => usuario_id === id);
  const isEdited = (id: string) => isFormDirty(linksOf(before, id), linksOf(chosen, id));

  const ids = mergeSelectedOptions(
    uniqueResponsibleIds(now),
    uniqueResponsibleIds(before),
    uniqueResponsibleIds(chosen),
  );
  const links = ids.flatMap((id) => linksOf(isEdited(id) ? chosen : now, id));
  const named = chosen.find((link) => isPrincipal(link) && isEdited(link.usuario_id));
  return named
    ? setPrincipalResponsible(
        links.filter((link) => link !== named),
        named.usuario_id,
      )
    : links;
}
