import { type QueryKey, useQuery, useQueryClient } from '@tanstack/react-query';
import type { AxiosResponse } from 'axios';
import { useState } from 'react';
import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { errorText, normaliseError } from '../../../../client/errors';
import { answerForAsker } from '../../../../client/session/asker';
import { renew } from '../../../core/cacheKeys';
import { ConfirmDialog } from '../../../core/widgets/dialogs/ConfirmDialog';
import { showInformationNotice } from '../../../core/widgets/notices/notice';

/** Where a policy lies: on the server, and among its answers. */
export interface PolicyPlace {
  endpoint: string;
  queryKey: QueryKey;
}

export const usePolicyQuery = <Policy,>({ endpoint, queryKey }: PolicyPlace) =>
  useQuery({
    queryKey,
    queryFn: ({ signal }) => dataOf<Policy>(ApiClient.get(endpoint, { signal })),
    staleTime: 30_000,
  });

interface ConflictTexts {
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
export function usePolicyChanges<Policy>({ queryKey }: PolicyPlace, texts: ConflictTexts) {
  const cache = useQueryClient();
  const [conflict, setConflict] = useState({ isOpen: false, message: '' });
  const closeConflict = () => setConflict((shown) => ({ ...shown, isOpen: false }));

  /** Answers nothing when the policy has changed meanwhile. */
  async function send<Answer>(request: Promise<AxiosResponse<{ data: Answer }>>) {
    try {
      return await answerForAsker(dataOf(request));
    } catch (failure) {
      const { status } = normaliseError(failure);
      if (status !== 409) {
        // perhaps only the answer got lost; what was refused can be corrected once the bounds of now are known
        const renewal = cache.invalidateQueries({ queryKey });
        if (status !== undefined) await renewal;
        throw failure;
      }
      setConflict({ isOpen: true, message: texts.message ?? errorText(failure) });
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
    showInformationNotice(texts.reloadedText);
  }

  return {
    send,
    takeOver,
    conflictDialog: (
      <ConfirmDialog
        open={conflict.isOpen}
        title={texts.title}
        message={conflict.message}
        cancelText="Fechar"
        confirmText={texts.reloadText}
        confirmColor="primary"
        isExpected
        onCancel={closeConflict}
        onConfirm={reload}
      />
    ),
  };
}
