/**
 * Who answers for a target. A link holds a person and a role; one with an end date is history. At most one
 * person is the principal, and nobody is principal and co-responsible at once, but either may also be support.
 */
import type { ResponsibleRole, TargetResponsibleLink } from '../../client/records/target';
import { asText } from '../../text/cells';
import { ROUTINE_TEXT_COLLATOR } from '../../text/collation';
import { isRecord } from '../../text/data/records';
import { choicesOnto, isFormDirty } from '../core/widgets/forms/formState';

/** A link as the server sent it, whatever may be missing. */
type LooseLink = { [Member in keyof TargetResponsibleLink]?: unknown };

export interface ActiveResponsible {
  usuario_id: string;
  papel: string;
  nome: string;
  codigo_identificacao: string | null;
}

type WithResponsibles = { responsaveis?: unknown } | null | undefined;

export function isPrincipal(link: { papel?: unknown }): boolean {
  return asText(link.papel).trim().toUpperCase() === 'PRINCIPAL';
}

function presentLinks(target: WithResponsibles): (LooseLink & { id?: unknown })[] {
  const links = target?.responsaveis;
  return Array.isArray(links)
    ? links.filter((link) => isRecord(link) && (link.vigente_ate ?? null) === null)
    : [];
}

/** The principal first, then by these members; the id decides last, so that the order never changes by chance. */
function sortLinks<Link extends LooseLink>(
  links: Iterable<Link>,
  members: ('nome' | 'codigo_identificacao')[],
): Link[] {
  return [...links].sort((a, b) => {
    let order = Number(isPrincipal(b)) - Number(isPrincipal(a));
    for (const member of members)
      order ||= ROUTINE_TEXT_COLLATOR.compare(asText(a[member]), asText(b[member]));
    return order || (asText(a.usuario_id) < asText(b.usuario_id) ? -1 : 1);
  });
}

/** The present responsibles, one entry for each person, the principal first. */
export function activeTargetResponsibles(target: WithResponsibles): ActiveResponsible[] {
  const people = new Map<string, ActiveResponsible>();
  for (const link of presentLinks(target)) {
    const person = {
      usuario_id: asText(link.usuario_id ?? link.id).trim(),
      papel: asText(link.papel).trim().toUpperCase() || 'CORRESPONSAVEL',
      nome: asText(link.nome).trim(),
      codigo_identificacao: asText(link.codigo_identificacao).trim() || null,
    };
    const known = people.get(person.usuario_id);
    if (person.usuario_id && (!known || (isPrincipal(person) && !isPrincipal(known)))) {
      people.set(person.usuario_id, person);
    }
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

/** The present links as the server gives them, for lists that show codes and roles. */
export function displayedTargetResponsibles(target: WithResponsibles): LooseLink[] {
  const links = new Map<string, LooseLink>();
  for (const link of presentLinks(target)) {
    const key = asText(link.usuario_id) || `${asText(link.codigo_identificacao)}:${asText(link.nome)}`;
    if (!links.has(key)) links.set(key, link);
  }
  return sortLinks(links.values(), ['nome', 'codigo_identificacao']);
}

/** A link as the target form keeps it. */
export interface ResponsibleChoice {
  usuario_id: string;
  papel: ResponsibleRole;
}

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

  const ids = choicesOnto(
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
