/** How the target screens name things and write a target's values. */
import type { NomenclatureModel } from '../../client/records/portal';
import { normalizeClassifications } from '../core/widgets/chips/classifications';

/** The Portal's words. In the "Lower" forms only the first letter is small: "Ponto de Venda", "ponto de Venda". */
export interface TargetLabelSet {
  targetSingular: string;
  targetPlural: string;
  targetSingularLower: string;
  targetPluralLower: string;
  classificationSingular: string;
  classificationPlural: string;
  classificationSingularLower: string;
  classificationPluralLower: string;
  responsibleSingular: string;
  responsiblePlural: string;
  responsibleSingularLower: string;
  responsiblePluralLower: string;
}

export function buildTargetLabelSet(words: NomenclatureModel): TargetLabelSet {
  const { alvo, classificacaoAlvo, responsaveis } = words;
  return {
    targetSingular: alvo.singular,
    targetPlural: alvo.plural,
    targetSingularLower: lowerFirst(alvo.singular),
    targetPluralLower: lowerFirst(alvo.plural),
    classificationSingular: classificacaoAlvo.singular,
    classificationPlural: classificacaoAlvo.plural,
    classificationSingularLower: lowerFirst(classificacaoAlvo.singular),
    classificationPluralLower: lowerFirst(classificacaoAlvo.plural),
    responsibleSingular: responsaveis.singular,
    responsiblePlural: responsaveis.plural,
    responsibleSingularLower: lowerFirst(responsaveis.singular),
    responsiblePluralLower: lowerFirst(responsaveis.plural),
  };
}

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

export function lowerFirst(text: string): string {
  return text.charAt(0).toLocaleLowerCase('pt-BR') + text.slice(1);
}
