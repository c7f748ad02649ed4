import { type NomenclatureModel, nomenclature } from '../../../client/records/portal';
import { read } from '../../../text/data/door';

/** What a Portal without words of its own calls things. */
export const DEFAULT_NOMENCLATURE = read(nomenclature, {}) as NomenclatureModel;

export function nomenclatureQueryKey(empresaId: string | undefined) {
  return ['nomenclaturas', empresaId] as const;
}
