/**
 * The target's responsible users, and which of them the signed-in user can change. A principal whom they may not select
 * can't be replaced.
 */
import type { ResponsibleCandidate, TargetRecord } from '../../../../client/records/target';
import { codeAndNameOrDash } from '../../../../text/cells';
import type { FieldOption } from '../../../core/widgets/forms/described/formFields';
import { isPrincipal, type ResponsibleChoice, responsibleIdsPrincipalFirst } from '../../targetResponsibles';

export interface LinkedResponsible {
  id: string;
  label: string;
  isPrincipal: boolean;
  canBeRemoved: boolean;
  /**
   * False for a selectable user too, if making them principal would displace someone who can't be
   * selected.
   */
  canTogglePrincipal: boolean;
}

export function listLinkedResponsibles(
  links: ResponsibleChoice[],
  candidates: ResponsibleCandidate[],
  record: TargetRecord | null,
): LinkedResponsible[] {
  const known = new Map(candidates.map((candidate) => [candidate.id, candidate]));
  // An id that is missing from the candidates counts as not selectable.
  const isReachable = (id: string) => known.get(id)?.selecionavel === true;
  const principals = new Set(links.filter(isPrincipal).map((link) => link.usuario_id));
  // Also true without any principal, as `every` holds for an empty set, so the first one can be
  // chosen freely. If caio is principal and not selectable, it is false, and nobody else's star
  // can be pressed.
  const isPrincipalFree = [...principals].every(isReachable);

  return responsibleIdsPrincipalFirst(links).map((id) => {
    const candidate = known.get(id);
    const canBeRemoved = isReachable(id);
    return {
      id,
      label: candidate ? candidateLabel(candidate) : storedResponsibleLabel(id, record),
      isPrincipal: principals.has(id),
      canBeRemoved,
      canTogglePrincipal: canBeRemoved && (principals.has(id) || isPrincipalFree),
    };
  });
}

export function listAddableResponsibles(
  links: ResponsibleChoice[],
  candidates: ResponsibleCandidate[],
): FieldOption[] {
  // Looks at ids only, so a user linked in any role is not offered a second time.
  const linked = new Set(links.map((link) => link.usuario_id));
  return candidates
    .filter(({ id, selecionavel }) => selecionavel && !linked.has(id))
    .map((candidate) => ({ value: candidate.id, label: candidateLabel(candidate) }));
}

/**
 * `||` rather than `??`, because the label may be an empty string.
 */
function candidateLabel({ identificacao_label, codigo_identificacao, nome }: ResponsibleCandidate): string {
  return identificacao_label || codeAndNameOrDash(codigo_identificacao, nome);
}

/**
 * Prefers the code to the name. The bare id is the last resort, for instance when there is no
 * record yet, so a row never has an empty label.
 */
function storedResponsibleLabel(id: string, record: TargetRecord | null): string {
  const link = record?.responsaveis.find(({ usuario_id }) => usuario_id === id);
  return link?.codigo_identificacao || link?.nome || id;
}
