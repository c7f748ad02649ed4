import type { ClassificationRecord } from '../../../client/records/target';
import { asText } from '../targetRecord';

export interface ClassificationChoice {
  search: string;
  /** "true" and "false"; none is the same as both. */
  ativo: string[];
}

export function matchesClassification(
  classification: Partial<ClassificationRecord>,
  { search, ativo }: ClassificationChoice,
): boolean {
  const searched = search.trim().toLowerCase();
  const { nome, cor } = classification;
  return (
    [nome, cor].some((text) => asText(text).toLowerCase().includes(searched)) &&
    (ativo.length === 0 || ativo.includes(asText(classification.ativo)))
  );
}
