/** How the screens write a target's values. */
import { joinOrDash } from '../../text/cells';
import { normalizeClassifications } from '../core/widgets/chips/classifications';

export function cityStateText(target: { cidade?: string | null; estado?: string | null }): string {
  return joinOrDash([target.cidade, target.estado], '/');
}

export function classificationNamesText(target: { classificacoes?: unknown }): string {
  return joinOrDash(
    normalizeClassifications(target).map((item) => item.nome),
    ', ',
  );
}
