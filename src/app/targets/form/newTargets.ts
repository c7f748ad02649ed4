import type { AxiosResponse } from 'axios';
import { dataIfAny, dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { normaliseError } from '../../../client/errors';
import { type TargetRecord, type TargetSave, targetRecord } from '../../../client/records/target';
import { list } from '../../../text/data/door';
import { asStored } from '../../core/grid/records/makeOnce';
import { isTargetEdited, targetFormValues } from './targetForm';

const PATH = '/alvos';

/**
 * Creates targets for as long as a screen is open. The server knows a new one by its code alone: whoever saves again
 * because no answer came would hear that the code is taken, by the very target that they have created.
 */
export function newTargets() {
  const unanswered: TargetSave[] = [];

  async function send(target: TargetSave, request: Promise<AxiosResponse>) {
    try {
      return await dataIfAny(request, targetRecord);
    } catch (failure) {
      if (normaliseError(failure).isNetworkError) unanswered.push(target);
      throw failure;
    }
  }

  /** Finds the target of an earlier try, whose answer got lost, by its whole content. */
  async function findCreated(code: string): Promise<TargetRecord | undefined> {
    const sent = unanswered
      .filter(({ codigo_externo }) => codigo_externo === code)
      .map((target) => targetFormValues(asStored(target)));
    if (sent.length === 0) return undefined;
    const params = { busca: code, sort: 'created_at', direction: 'desc', limit: 100 };
    const found = await dataOf(ApiClient.get(PATH, { params }), list(targetRecord));
    return found.find((record) => sent.some((values) => !isTargetEdited(values, targetFormValues(record))));
  }

  return async function create(target: TargetSave): Promise<TargetRecord | undefined> {
    try {
      return await send(target, ApiClient.post(PATH, target));
    } catch (failure) {
      const isTaken = normaliseError(failure).code === 'TARGET_EXTERNAL_CODE_CONFLICT';
      const created = isTaken && (await findCreated(target.codigo_externo));
      if (!created) throw failure;
      const isSame = !isTargetEdited(targetFormValues(target), targetFormValues(created));
      return isSame ? created : send(target, ApiClient.put(PATH + apiPath`/${created.id}`, target));
    }
  };
}
