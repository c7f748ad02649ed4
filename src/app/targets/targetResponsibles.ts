/**
 * Who is responsible for a target. A link holds a person and a role. At most one person is the principal, and nobody is
 * principal and co-responsible at once, but either may also be support.
 */
import type { TargetResponsibleLink, TargetSave } from '../../client/records/target';
import { ROUTINE_TEXT_COLLATOR } from '../../text/collation';
import { isFormDirty, mergeChoices } from '../core/saving/edits/edits';

type Responsible = Omit<TargetResponsibleLink, 'vigente_ate'>;

export interface WithResponsibles {
  responsaveis: Responsible[];
}

export const isPrincipal = ({ papel }: Pick<Responsible, 'papel'>): boolean => papel === 'PRINCIPAL';

/** The principal first, then by these members; the id decides last, so that the order never changes by chance. */
function sortLinks(links: Iterable<Responsible>, members: ('nome' | 'codigo_identificacao')[]) {
  return [...links].sort((a, b) => {
    let order = Number(isPrincipal(b)) - Number(isPrincipal(a));
    for (const member of members) order ||= ROUTINE_TEXT_COLLATOR.compare(a[member] ?? '', b[member] ?? '');
    return order || (a.usuario_id < b.usuario_id ? -1 : 1);
  });
}

/** One entry for each person, as the principal if they are, and the principal first. */
export function activeTargetResponsibles(target: WithResponsibles | null): Responsible[] {
  const people = new Map<string, Responsible>();
  for (const link of target?.responsaveis ?? []) {
    if (isPrincipal(link) || !people.has(link.usuario_id)) people.set(link.usuario_id, link);
  }
  return sortLinks(people.values(), ['nome']);
}

/** "Responsável: Ana", or "Responsáveis: Ana +2"; null when nobody is. */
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

/** The first link of each person, for lists that show codes and roles. */
export function displayedTargetResponsibles({ responsaveis }: WithResponsibles): Responsible[] {
  const links = new Map(responsaveis.toReversed().map((link) => [link.usuario_id, link]));
  return sortLinks(links.values(), ['nome', 'codigo_identificacao']);
}

/** A link as the target form keeps it. */
export type ResponsibleChoice = TargetSave['responsaveis'][number];

/** One entry for each person and role; a repeated one takes the place of the first. */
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

/** Makes the person the principal, or takes that away from the one who is. Everybody keeps their place. */
export function setPrincipalResponsible(links: ResponsibleChoice[], userId: string): ResponsibleChoice[] {
  const formerPrincipals = links.filter(isPrincipal).map((link) => link.usuario_id);
  let next = links.filter((link) => !isPrincipal(link));
  // whoever was the principal and nothing else stays responsible
  for (const former of formerPrincipals) next = addCoResponsible(next, former);
  if (!formerPrincipals.includes(userId)) {
    next = next.filter((link) => link.usuario_id !== userId || link.papel === 'APOIO');
    next.push({ usuario_id: userId, papel: 'PRINCIPAL' });
  }
  return orderResponsiblesBy(uniqueResponsibles(next), uniqueResponsibleIds(links));
}

/**
 * The links to be saved when colleagues may have changed them since `before`: each person's are as they are now, but for
 * those changed here. Whoever was made the principal here is the only one.
 */
export function responsiblesOnto(
  now: ResponsibleChoice[],
  before: ResponsibleChoice[],
  chosen: ResponsibleChoice[],
): ResponsibleChoice[] {
  const linksOf = (links: ResponsibleChoice[], id: string) =>
    links.filter(({ usuario_id }) => usuario_id === id);
  const isEdited = (id: string) => isFormDirty(linksOf(before, id), linksOf(chosen, id));

  const ids = mergeChoices(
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
