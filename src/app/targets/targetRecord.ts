/** How the screens write a target's values. */
import { normalizeClassifications } from '../core/widgets/chips/classifications';

export function asText(value: unknown): string {
  return String(value ?? '');
}

export function textOrDash(value: unknown): string {
  return asText(value).trim() || '—';
}

export function joinOrDash(parts: unknown[], separator: string): string {
  return (
    parts
      .map((part) => asText(part).trim())
      .filter(Boolean)
      .join(separator) || '—'
  );
}

export function codeAndNameOrDash(code: unknown, name: unknown): string {
  return joinOrDash([code, name], ' - ');
}

export function cityStateText(target: { cidade?: string | null; estado?: string | null }): string {
  return joinOrDash([target.cidade, target.estado], '/');
}

export function classificationNamesText(target: { classificacoes?: unknown }): string {
  return joinOrDash(
    normalizeClassifications(target).map((item) => item.nome),
    ', ',
  );
}
