/*
 * Narrows the classification list by active status and by text found in the name or colour code.
 */
import type { ClassificationRecord } from '../../../client/records/target';
import { createTextSearch } from '../../../text/textSearch';
import { activeStatusFilter } from '../../core/widgets/chips/activeStatus';

export const CLASSIFICATION_FILTERS = { ativo: activeStatusFilter() };

export const findClassification = createTextSearch(({ nome, cor }: ClassificationRecord) => [nome, cor]);
