import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { type TargetRecord, targetRecord } from '../../../client/records/target';
import { targetFormValues, targetOnto, targetSave } from './targetForm';

/** Targets are saved whole: from the list as from their own page. */
export const SAVED_TARGET = {
  readNow: ({ id }: TargetRecord) => dataOf(ApiClient.get(apiPath`/alvos/${id}`), targetRecord),
  valuesOf: (record: TargetRecord) => targetSave(targetFormValues(record)),
  layOnto: targetOnto,
};
