import { dataIfAny, dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { type TargetRecord, type TargetSave, targetRecord } from '../../../client/records/target';
import { list } from '../../../text/data/door';
import { asStored, makeOnce } from '../../core/grid/records/makeOnce';
import { isTargetEdited, targetFormValues } from './targetForm';

const PATH = '/alvos';

/**
 * Creates targets for as long as a screen is open. No two have the same code: whoever corrects something and saves again
 * because no answer came would hear that it is taken, by the very target that they have created.
 */
export const newTargets = () =>
  makeOnce<TargetSave, TargetRecord | undefined>(
    (target) => dataIfAny(ApiClient.post(PATH, target), targetRecord),
    findCreated,
    ({ id, codigo_externo }, target) =>
      codigo_externo === target.codigo_externo
        ? dataIfAny(ApiClient.put(PATH + apiPath`/${id}`, target), targetRecord)
        : undefined,
  );

/** By its whole content: anything else with this code is somebody else's. */
async function findCreated(target: TargetSave): Promise<TargetRecord | undefined> {
  const sent = targetFormValues(asStored(target));
  const params = { busca: target.codigo_externo, sort: 'created_at', direction: 'desc', limit: 100 };
  const found = await dataOf(ApiClient.get(PATH, { params }), list(targetRecord));
  return found.find((record) => !isTargetEdited(sent, targetFormValues(record)));
}
