import { type QueryKey, queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { isHttpClientError, normaliseError } from '../../../../client/errors';
import { optionalResponseData, responseData } from '../../../../client/responses';
import { responseForSameSession } from '../../../../client/session/requestSession';
import { parse, record, type Schema, text } from '../../../../text/data/schema';
import { invalidateAfterChange } from '../../../core/saving/invalidateAfterChange';
import { refetchBeforeSave } from '../../../core/saving/refetchBeforeSave';
import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import { showInformationNotice } from '../../../core/widgets/notices/notice';

/** Where a policy lies: on the server, and among its responses. */
export interface PolicyPlace<Policy> {
  endpoint: string;
  queryKey: QueryKey;
  policy: Schema<Policy>;
  /** Rises with every change. */
  versionOf: (policy: Policy) => number;
}

const policyQuery = <Policy,>({ endpoint, queryKey, policy }: PolicyPlace<Policy>) =>
  queryOptions({
    queryKey,
    queryFn: ({ signal }) => responseData(ApiClient.get(endpoint, { signal }), policy),
    staleTime: 30_000,
  });

export const usePolicyQuery = <Policy,>(place: PolicyPlace<Policy>) => useQuery(policyQuery(place));

/** What some servers say beside the usual place, or nowhere else. */
const refusal = record({ code: text(), message: text() });
const responseIn = (failure: unknown) => (isHttpClientError(failure) ? failure.response : undefined);

/** The server's sentence, or an empty one, when the policy has changed meanwhile. */
function conflictIn(failure: unknown): string | undefined {
  const { status, code } = normaliseError(failure);
  const told = parse(refusal, responseIn(failure)?.data);
  const isConflict = status === 409 || [code, told?.code].includes('SECURITY_POLICY_VERSION_CONFLICT');
  return isConflict ? (told?.message ?? '') : undefined;
}

/** Refused values can be corrected once people know what is wrong with them. */
function explained(failure: unknown): unknown {
  const response = responseIn(failure);
  if (response?.status !== 422 || response.data?.error) return failure;
  const reason = parse(refusal, response.data)?.message || 'Alteração inválida ou rejeitada.';
  return new Error(reason, { cause: failure });
}

interface PolicyChangesOptions {
  title: string;
  /** Takes the place of the server's sentence. */
  message?: string;
  reloadText: string;
  reloadedText: string;
}

/**
 * Changing a policy that others may change meanwhile. Every request names the version that it was decided on, and the
 * server refuses one that is no longer current. Then people look at what has changed first; their own edits stay.
 */
export function usePolicyChanges<Policy>(place: PolicyPlace<Policy>, options: PolicyChangesOptions) {
  const { endpoint, queryKey, versionOf } = place;
  const cache = useQueryClient();
  const [conflict, setConflict] = useState({ isOpen: false, message: '' });

  /** What holds after a change. A server that doesn't say it is asked. */
  async function put<Changed>(change: object, policy: Schema<Changed>): Promise<Changed> {
    // until a response has come, nobody knows whether the known policy still holds
    void cache.invalidateQueries({ queryKey, refetchType: 'none' });
    const changed = await optionalResponseData(ApiClient.put(endpoint, change), policy);
    return changed ?? responseData(ApiClient.get(endpoint), policy);
  }

  /**
   * Sends what was decided on the `known` policy. After a change of which nobody has heard, that is read anew first, or
   * one's own would be taken for somebody else's. Returns nothing when somebody else has changed the policy meanwhile;
   * `unexplained` is what people read where the server says no more.
   */
  async function send<Outcome>(
    known: Policy,
    request: (present: Policy) => Promise<Outcome>,
    unexplained = '',
  ): Promise<Outcome | undefined> {
    try {
      const isOld = cache.getQueryState(queryKey)?.isInvalidated;
      return await responseForSameSession(
        request(isOld ? await refetchBeforeSave(cache, policyQuery(place)) : known),
      );
    } catch (failure) {
      // people see what holds now: perhaps only the response got lost, and what was refused can be corrected by that
      const renewal = cache.invalidateQueries({ queryKey });
      const sentence = conflictIn(failure);
      if (sentence === undefined) {
        if (normaliseError(failure).status !== undefined) await renewal;
        throw explained(failure);
      }
      setConflict({ isOpen: true, message: options.message ?? (sentence || unexplained) });
      return undefined;
    }
  }

  async function takeOver(policy: Policy) {
    // what is still on its way tells of the time before the change
    await cache.cancelQueries({ queryKey });
    // whoever hasn't waited for this response may have changed more since
    cache.setQueryData<Policy>(queryKey, (known) =>
      known && versionOf(known) > versionOf(policy) ? known : policy,
    );
    invalidateAfterChange(cache, 'securityPolicy');
    // the screen hears of it a moment later; until then the edits are still needed, or it would show the old values
    await new Promise((resolve) => setTimeout(resolve));
  }

  async function reload(close: () => void) {
    await cache.refetchQueries({ queryKey }, { throwOnError: true });
    close();
    showInformationNotice(options.reloadedText);
  }

  return {
    send,
    put,
    takeOver,
    conflictDialog: (
      <ConfirmDialog
        open={conflict.isOpen}
        title={options.title}
        message={conflict.message}
        cancelText="Fechar"
        confirmText={options.reloadText}
        confirmColor="primary"
        isExpected
        onCancel={() => setConflict((shown) => ({ ...shown, isOpen: false }))}
        onConfirm={reload}
      />
    ),
  };
}
