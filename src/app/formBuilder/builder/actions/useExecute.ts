import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { isStillHere, presentAsker, replacedSession } from '../../../../client/session/asker';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import { readNewest } from '../../../core/readNewest';
import { renew } from '../../../core/renew';
import { useFocusAfterWork } from '../../../core/widgets/focus/focusPlace';
import { actionName } from '../../../core/widgets/notices/actionName';
import { hideNotice, showFailure } from '../../../core/widgets/notices/notice';
import { useIsShown } from '../../../core/widgets/useIsShown';
import { formStructureQuery } from '../formStructure';
import { turnsOf } from './formTurns';

/**
 * Changes the form on the server. One change runs after the other: each is given the form as it is once the one before
 * has ended. Answers whether it went well, after the form has been read again; a failure is told here.
 */
export type Execute = (change: (newest: FormBuilderData) => Promise<unknown>) => Promise<boolean>;

/** What changes one form; `isBusy` while any change runs or waits for its turn. */
export function useExecute(formId: string) {
  const cache = useQueryClient();
  const [turns] = useState(() => turnsOf(formId));
  const [isBusy, setIsBusy] = useState(turns.areUnfinished);
  const isShown = useIsShown();
  useEffect(() => turns.follow(setIsBusy), [turns]);
  useFocusAfterWork(isBusy);

  const execute: Execute = (change) => {
    const asker = presentAsker();
    const name = actionName(document.activeElement);
    // a page that is closed or loaded anew in the middle of a copy would leave half of it behind
    const holdPage = (event: BeforeUnloadEvent) => event.preventDefault();
    async function takeTurn() {
      try {
        // whoever has gone to another Portal while this waited has no such form there
        if (!isStillHere(asker)) throw replacedSession();
        await change(await readNewest(cache, formStructureQuery(formId)));
        return true;
      } catch (failure) {
        showFailure(failure, isShown() ? '' : name);
        return false;
      } finally {
        // also after a failure: what was done before it is there, and people must see it before they try again
        void renew(cache, 'form', [formId]);
        const reading = cache.fetchQuery({ ...formStructureQuery(formId), staleTime: 0 });
        await reading.catch(() => {});
        // the screen hears of the answer a moment after it has come
        await new Promise((resolve) => setTimeout(resolve));
        window.removeEventListener('beforeunload', holdPage);
      }
    }
    // what was said about the last attempt is no longer true
    hideNotice();
    window.addEventListener('beforeunload', holdPage);
    return turns.take(takeTurn);
  };

  return { isBusy, execute };
}
