import { type QueryKey, queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { dataIfAny, dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { isHttpClientError, normaliseError } from '../../../../client/errors';
import { mayHaveArrived } from '../../../../client/mayHaveArrived';
import { answerForAsker } from '../../../../client/session/asker';
import { type Description, read, record, text } from '../../../../text/data/door';
import { readNewest } from '../../../core/readNewest';
import { renew } from '../../../core/renew';
import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import { showInformationNotice } from '../../../core/widgets/notices/notice';

/** Where a policy lies: on the server, and among its answers. */
export interface PolicyPlace<Policy> {
  endpoint: string;
  queryKey: QueryKey;
  policy: Description<Policy>;
}

const policyQuery = <Policy,>({ endpoint, queryKey, policy }: PolicyPlace<Policy>) =>
  queryOptions({
    queryKey,
    queryFn: ({ signal }) => dataOf(ApiClient.get(endpoint, { signal }), policy),
    staleTime: 30_000,
  });

export const usePolicyQuery = <Policy,>(place: PolicyPlace<Policy>) => useQuery(policyQuery(place));

/** What holds after a change. A server that doesn't say it is asked. */
export async function changePolicy<Policy>(
  endpoint: string,
  change: object,
  policy: Description<Policy>,
): Promise<Policy> {
  const stored = await dataIfAny(ApiClient.put(endpoint, change), policy);
  return stored ?? dataOf(ApiClient.get(endpoint), policy);
}

/** What some servers say beside the usual place, or nowhere else. */
const refusal = record({ code: text(), message: text() });
const answerIn = (failure: unknown) => (isHttpClientError(failure) ? failure.response : undefined);

/** The server's sentence, or an empty one, when the policy has changed meanwhile. */
function conflictIn(failure: unknown): string | undefined {
  const { status, code } = normaliseError(failure);
  const told = read(refusal, answerIn(failure)?.data);
  const isConflict = status === 409 || [code, told?.code].includes('SECURITY_POLICY_VERSION_CONFLICT');
  return isConflict ? (told?.message ?? '') : undefined;
}

/** Refused values can be corrected once people know what is wrong with them. */
function explained(failure: unknown): unknown {
  const answer = answerIn(failure);
  if (answer?.status !== 422 || answer.data?.error) return failure;
  const reason = read(refusal, answer.data)?.message || 'Alteração inválida ou rejeitada.';
  return new Error(reason, { cause: failure });
}

interface PolicyChangesOptions<Policy> {
  /** Whether the policy can be like this without anybody else's doing. */
  isOwn: (present: Policy) => boolean;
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
export function usePolicyChanges<Policy>(place: PolicyPlace<Policy>, options: PolicyChangesOptions<Policy>) {
  const { queryKey } = place;
  const cache = useQueryClient();
  const [conflict, setConflict] = useState({ isOpen: false, message: '' });
  const closeConflict = () => setConflict((shown) => ({ ...shown, isOpen: false }));
  /** An answer got lost: the version that is current by now may be one's own. */
  const isUnsure = useRef(false);

  /** The policy to decide on: the `known` one, or what one's own lost save has made of it. */
  async function readPresent(known: Policy): Promise<Policy> {
    if (!isUnsure.current) return known;
    const present = await readNewest(cache, policyQuery(place));
    // by the known version the server tells of somebody else's change
    return options.isOwn(present) ? present : known;
  }

  /**
   * Answers nothing when somebody else has changed the policy meanwhile. `unexplained` is what people read where the
   * server says no more.
   */
  async function send<Answer>(
    known: Policy,
    request: (present: Policy) => Promise<Answer>,
    unexplained = '',
  ): Promise<Answer | undefined> {
    try {
      const answer = await answerForAsker(request(await readPresent(known)));
      isUnsure.current = false;
      return answer;
    } catch (failure) {
      isUnsure.current ||= mayHaveArrived(failure);
      const sentence = conflictIn(failure);
      if (sentence === undefined) {
        // perhaps only the answer got lost; what was refused can be corrected once the bounds of now are known
        const renewal = cache.invalidateQueries({ queryKey });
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
    cache.setQueryData(queryKey, policy);
    renew(cache, 'securityPolicy');
    // the screen hears of it a moment later; until then the edits are still needed, or it would show the old values
    await new Promise((resolve) => setTimeout(resolve));
  }

  async function reload() {
    await cache.refetchQueries({ queryKey }, { throwOnError: true });
    closeConflict();
    showInformationNotice(options.reloadedText);
  }

  return {
    send,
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
        onCancel={closeConflict}
        onConfirm={reload}
      />
    ),
  };
}
