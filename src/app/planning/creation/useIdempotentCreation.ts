import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import type { IdempotencyKeys } from '../../core/saving/lostResponses/IdempotencyKeys';
import { withRetryAdvice } from '../../core/saving/lostResponses/preventDuplicateCreation';
import { useBusyAction } from '../../core/saving/useBusyAction';
import { useAuth } from '../../core/session/authContext';
import { awaitExecutionChange } from '../changes/awaitExecutionChange';

/**
 * Sends the request that creates the `plan` on the page, with an idempotency key: a retry after a lost response creates
 * nothing twice. A changed plan is a new one, so the error advises to check the list first. It names the plan by its
 * `label`, with the article. The `idempotencyKeys` outlive the page, as the user may leave before the response.
 *
 * A late response doesn't affect another plan or page that was opened meanwhile.
 */
export function useIdempotentCreation(plan: object | null, label: string, idempotencyKeys: IdempotencyKeys) {
  const cache = useQueryClient();
  const user = useAuth().session?.user;
  const { run } = useBusyAction();
  const [sentContent, setSent] = useState<string>();
  const [created, setCreated] = useState<string>();
  const content = JSON.stringify(plan);
  const shownContent = useRef<string>(null);
  useEffect(() => {
    shownContent.current = content;
    return () => {
      shownContent.current = null;
    };
  }, [content]);
  const isCreated = created === content;

  return {
    /** Stays true after success until the page closes, as another click would create a second execution. */
    isCreating: sentContent === content || isCreated,
    isCreated,
    /** `finish` shows the result, and returns whether everything was created. */
    async create<Result>(
      post: (key: string) => Promise<Result>,
      finish: (result: Result, isShown: () => boolean) => boolean,
    ) {
      setSent(content);
      await run(async () => {
        const result = await idempotencyKeys
          .sendWithKey([user?.id, user?.empresa_id, plan], (key) =>
            awaitExecutionChange(cache, [], post(key)),
          )
          .catch((failure) => {
            throw withRetryAdvice(failure, `Se mudar algo antes, confira na lista se ${label} já existe.`);
          });
        const isShown = () => shownContent.current === content;
        // only if the plan is still on the page: later, it may match this one again while the user types
        if (finish(result, isShown) && isShown()) setCreated(content);
      });
      setSent((present) => (present === content ? undefined : present));
    },
  };
}
