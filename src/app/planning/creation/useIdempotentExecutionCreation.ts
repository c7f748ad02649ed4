import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import type { IdempotencyKeys } from '../../core/saving/lostResponses/IdempotencyKeys';
import { withRetryAdvice } from '../../core/saving/lostResponses/preventDuplicateCreation';
import { useBusyAction } from '../../core/saving/useBusyAction';
import { useAuth } from '../../core/session/authContext';
import { invalidateExecutionsAfterRequest } from '../changes/invalidateExecutionsAfterRequest';

/**
 * Creates the executions of a `plan` on the server. An idempotency key prevents duplicates if the user retries after a
 * lost response. A changed plan gets a new key, which can't prevent them, so the error message advises to look for
 * `label` in the list first. The `idempotencyKeys` outlive the page, as the user may leave before the response.
 *
 * A late response doesn't affect another plan or page that was opened meanwhile.
 */
export function useIdempotentExecutionCreation(
  plan: object | null,
  label: string,
  idempotencyKeys: IdempotencyKeys,
) {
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
    /** Stays true after success until the plan is changed, as another click would create a second execution. */
    isCreating: sentContent === content || isCreated,
    isCreated,
    /** `finish` shows the result, and returns whether all executions were created. */
    async create<Result>(
      post: (key: string) => Promise<Result>,
      finish: (result: Result, isShown: () => boolean) => boolean,
    ) {
      setSent(content);
      await run(async () => {
        const result = await idempotencyKeys
          .sendWithKey([user?.id, user?.empresa_id, plan], (key) =>
            invalidateExecutionsAfterRequest(cache, [], post(key)),
          )
          .catch((failure) => {
            throw withRetryAdvice(failure, `Se mudar algo antes, confira na lista se ${label} já existe.`);
          });
        const isShown = () => shownContent.current === content;
        // a plan that the page no longer shows isn't marked: the user may later create another one with the same values
        if (finish(result, isShown) && isShown()) setCreated(content);
      });
      setSent((present) => (present === content ? undefined : present));
    },
  };
}
