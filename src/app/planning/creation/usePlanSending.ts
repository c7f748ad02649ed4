import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { withRetryAdvice } from '../../core/saving/lostResponses/createOnce';
import type { IdempotencyKeys } from '../../core/saving/lostResponses/IdempotencyKeys';
import { useBusyAction } from '../../core/saving/useBusyAction';
import { useAuth } from '../../core/session/authContext';
import { changeExecutions } from '../changes/changeExecutions';

/**
 * Creates the `plan` that a page shows, with the key by which the server knows it again: whoever tries again because the
 * response was lost has it once. What was changed before is another creation, so people are told to look first. `made` is
 * what is created, with its article; the `keys` outlive the page, as people may leave before they know.
 *
 * Whoever doesn't wait goes on to another plan or screen. The response counts all the same, and changes nothing there.
 */
export function usePlanSending(plan: object | null, made: string, keys: IdempotencyKeys) {
  const cache = useQueryClient();
  const user = useAuth().session?.user;
  const { run } = useBusyAction();
  const [sent, setSent] = useState<string>();
  const [created, setCreated] = useState<string>();
  const content = JSON.stringify(plan);
  const shown = useRef<string>(null);
  useEffect(() => {
    shown.current = content;
    return () => {
      shown.current = null;
    };
  }, [content]);
  const isCreated = created === content;

  return {
    /** Also once it is there, until the page has been left: a further click would create it once more. */
    isCreating: sent === content || isCreated,
    isCreated,
    /** `finish` says what became of it, and returns whether all of it is there. */
    async create<Result>(
      post: (key: string) => Promise<Result>,
      finish: (result: Result, isShown: () => boolean) => boolean,
    ) {
      setSent(content);
      await run(async () => {
        const result = await keys
          .sendWithKey([user?.id, user?.empresa_id, plan], (key) => changeExecutions(cache, [], post(key)))
          .catch((failure) => {
            throw withRetryAdvice(failure, `Se mudar algo antes, confira na lista se ${made} já existe.`);
          });
        const isShown = () => shown.current === content;
        // whoever has gone on to the next plan may come past this one again, while they type
        if (finish(result, isShown) && isShown()) setCreated(content);
      });
      setSent((present) => (present === content ? undefined : present));
    },
  };
}
