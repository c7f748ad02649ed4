import type { ClassificationRecord } from '../../../client/records/target';
import { searchIn } from '../../../text/textSearch';
import { activeStatusFilter } from '../../core/widgets/chips/activeStatus';

export const CLASSIFICATION_FILTERS = { ativo: activeStatusFilter() };

export const findClassification = searchIn(({ nome, cor }: ClassificationRecord) => [nome, cor]);
