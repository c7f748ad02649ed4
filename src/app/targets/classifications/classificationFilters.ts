import type { ClassificationRecord } from '../../../client/records/target';
import type { GridPdfFilter } from '../../core/grid/pdf/gridPdfLayout';
import { statusSelectionSummary } from '../activeStatus';
import { asText } from '../targetRecord';

export interface ClassificationFilters {
  busca: string;
  /** "true" and "false"; none is the same as both. */
  ativo: string[];
}

export const defaultClassificationFilters: ClassificationFilters = { busca: '', ativo: ['true'] };

export function matchesClassificationFilters(
  classification: Partial<ClassificationRecord>,
  { busca, ativo }: ClassificationFilters,
): boolean {
  const search = busca.trim().toLowerCase();
  const { nome, cor } = classification;
  return (
    [nome, cor].some((text) => asText(text).toLowerCase().includes(search)) &&
    (ativo.length === 0 || ativo.includes(asText(classification.ativo)))
  );
}

/** How many differ from what the page opens with. */
export function activeClassificationFilterCount({ busca, ativo }: ClassificationFilters): number {
  const isDefaultStatus = ativo.length === 1 && ativo[0] === 'true';
  return Number(busca.trim() !== '') + Number(!isDefaultStatus);
}

export function classificationFilterSummary({ busca, ativo }: ClassificationFilters): GridPdfFilter[] {
  return [
    { label: 'Busca', value: busca.trim() },
    { label: 'Status', value: ativo.length > 0 ? statusSelectionSummary(ativo) : '' },
  ];
}
