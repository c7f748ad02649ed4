import { type QueryKey, queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { isHttpClientError, normaliseError } from '../../../../client/errors';
import { optionalResponseData, responseData } from '../../../../client/responses';
import { rejectIfSessionReplaced } from '../../../../client/session/requestSession';
import { parse, record, type Schema, text } from '../../../../text/data/schema';
import { invalidateQueriesAfterChange } from '../../../core/saving/invalidateQueriesAfterChange';
import { refetchBeforeSave } from '../../../core/saving/refetchBeforeSave';
import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import { showInformationNotice } from '../../../core/widgets/notices/notice';

/** The server endpoint and the cache key of a policy. */
export interface PolicySource<Policy> {
  endpoint: string;
  queryKey: QueryKey;
  policy: Schema<Policy>;
  /** The version increases with every change. */
  versionOf: (policy: Policy) => number;
}

const policyQuery = <Policy,>({ endpoint, queryKey, policy }: PolicySource<Policy>) =>
  queryOptions({
    queryKey,
    queryFn: ({ signal }) => responseData(ApiClient.get(endpoint, { signal }), policy),
    staleTime: 30_000,
  });

export const usePolicyQuery = <Policy,>(source: PolicySource<Policy>) => useQuery(policyQuery(source));

/** Some servers send an error's code and message at the top level of the response. */
const errorBody = record({ code: text(), message: text() });
const responseOfError = (failure: unknown) => (isHttpClientError(failure) ? failure.response : undefined);

/** Returns the server's message (or an empty string) if the policy was changed by another user meanwhile. */
function conflictMessageOf(failure: unknown): string | undefined {
  const { status, code } = normaliseError(failure);
  const told = parse(errorBody, responseOfError(failure)?.data);
  const isConflict = status === 409 || [code, told?.code].includes('SECURITY_POLICY_VERSION_CONFLICT');
  return isConflict ? (told?.message ?? '') : undefined;
}

/** Adds the server's message to a validation error, so that the user can correct the values. */
function withServerErrorMessage(failure: unknown): unknown {
  const response = responseOfError(failure);
  if (response?.status !== 422 || response.data?.error) return failure;
  const reason = parse(errorBody, response.data)?.message || 'Alteração inválida ou rejeitada.';
  return new Error(reason, { cause: failure });
}

interface PolicyChangesOptions {
  title: string;
  /** Replaces the server's message. */
  message?: string;
  reloadText: string;
  reloadedText: string;
  /** Called after the user has reloaded the policy. */
  onReloaded?: () => void;
}

/**
 * Saves a policy that other users may change at the same time, by optimistic locking: each request contains the version
 * it is based on, and the server rejects an outdated one. The user then reviews the new version.
 */
export function useSavePolicy<Policy>(source: PolicySource<Policy>, options: PolicyChangesOptions) {
  const { endpoint, queryKey, versionOf } = source;
  const cache = useQueryClient();
  const [conflict, setConflict] = useState({ isOpen: false, message: '' });

  /** Returns the changed policy, which is requested separately if the server's response doesn't contain it. */
  async function put<Changed>(change: object, policy: Schema<Changed>): Promise<Changed> {
    // until the response arrives, the cached policy may be outdated
    void cache.invalidateQueries({ queryKey, refetchType: 'none' });
    const changed = await optionalResponseData(ApiClient.put(endpoint, change), policy);
    return changed ?? responseData(ApiClient.get(endpoint), policy);
  }

  /**
   * Sends a change of the policy `known`. If the response to an earlier change was lost, reloads the policy first: that
   * change may have been saved, and would look like another user's. Returns undefined if another user has changed the
   * policy. `fallbackMessage` is shown if the server sends no message.
   */
  async function send<Outcome>(
    known: Policy,
    request: (present: Policy) => Promise<Outcome>,
    fallbackMessage = '',
  ): Promise<Outcome | undefined> {
    try {
      const isOld = cache.getQueryState(queryKey)?.isInvalidated;
      return await rejectIfSessionReplaced(
        request(isOld ? await refetchBeforeSave(cache, policyQuery(source)) : known),
      );
    } catch (failure) {
      // reload the policy: the change may have been saved although the response was lost, and users need it to correct
      // rejected values
      const renewal = cache.invalidateQueries({ queryKey });
      const sentence = conflictMessageOf(failure);
      if (sentence === undefined) {
        if (normaliseError(failure).status !== undefined) await renewal;
        throw withServerErrorMessage(failure);
      }
      setConflict({ isOpen: true, message: options.message ?? (sentence || fallbackMessage) });
      return undefined;
    }
  }

  async function cachePolicy(policy: Policy) {
    // cancels requests in flight, whose responses would be outdated
    await cache.cancelQueries({ queryKey });
    // keeps a newer version, which may have been saved while this response was in flight
    cache.setQueryData<Policy>(queryKey, (known) =>
      known && versionOf(known) > versionOf(policy) ? known : policy,
    );
    invalidateQueriesAfterChange(cache, 'securityPolicy');
    // waits until the screen has the new policy: callers discard the edits next, and the old values would reappear
    await new Promise((resolve) => setTimeout(resolve));
  }

  async function reloadPolicy(close: () => void) {
    await cache.refetchQueries({ queryKey }, { throwOnError: true });
    options.onReloaded?.();
    close();
    showInformationNotice(options.reloadedText);
  }

  return {
    send,
    put,
    takeOver: cachePolicy,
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
        onConfirm={reloadPolicy}
      />
    ),
  };
}
