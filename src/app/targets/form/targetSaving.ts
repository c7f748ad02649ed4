import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { type TargetRecord, type TargetSave, targetRecord } from '../../../client/records/target';
import { responseData } from '../../../client/responses';
import { list } from '../../../text/data/schema';
import { trimTextValues } from '../../core/saving/lostResponses/preventDuplicateCreation';
import { isTargetEdited, mergeTargetEdits, targetFormValues, toTargetSaveRequest } from './targetForm';

/** Options for `useRecordActions`, shared by the list and the page of a target. */
export const TARGET_SAVE_OPTIONS = {
  readNow: ({ id }: TargetRecord) => responseData(ApiClient.get(apiPath`/alvos/${id}`), targetRecord),
  valuesOf: (record: TargetRecord) => toTargetSaveRequest(targetFormValues(record)),
  layOnto: mergeTargetEdits,
};

/** Finds a target whose creation got no response. All fields must match, not only the code. */
export async function findCreatedTarget(target: TargetSave): Promise<TargetRecord | undefined> {
  const sent = targetFormValues(trimTextValues(target));
  const params = { busca: target.codigo_externo, sort: 'created_at', direction: 'desc', limit: 100 };
  const found = await responseData(ApiClient.get('/alvos', { params }), list(targetRecord));
  return found.find((record) => !isTargetEdited(sent, targetFormValues(record)));
}
