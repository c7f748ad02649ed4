import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { currentRequestSession } from '../../../../client/session/requestSession';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import { invalidateAfterChange } from '../../../core/saving/invalidateAfterChange';
import { assertSameSession, refetchBeforeSave } from '../../../core/saving/refetchBeforeSave';
import { useRestoreFocusAfterWork } from '../../../core/widgets/focus/restoreFocus';
import { findActionName } from '../../../core/widgets/notices/actionName';
import { hideNotice, showFailure } from '../../../core/widgets/notices/notice';
import { useWaitNotice } from '../../../core/widgets/notices/useWaitNotice';
import { useIsMounted } from '../../../core/widgets/useIsMounted';
import { formStructureQuery } from '../formStructure';
import { turnsOf } from './formTurns';

/**
 * Changes the form on the server. One change runs after the other: each is given the form as it is once the one before
 * has ended. Returns whether it went well, after the form has been read again; a failure is told here. Whoever has gone on
 * meanwhile isn't led back: the result is no, while `onShown` is called all the same, once the screen has the new form.
 */
export type Execute = (
  change: (newest: FormBuilderData) => Promise<unknown>,
  onShown?: () => void,
) => Promise<boolean>;

/** What changes one form; `isBusy` while people wait for any change that runs or has to wait for its turn. */
export function useExecute(formId: string) {
  const cache = useQueryClient();
  const [turns] = useState(() => turnsOf(formId));
  const [isBusy, setIsBusy] = useState(turns.areUnfinished);
  const isShown = useIsMounted();
  /** How often people have gone on without a response. */
  const departures = useRef(0);
  useEffect(() => turns.follow(setIsBusy), [turns]);
  useRestoreFocusAfterWork(isBusy);

  function stopWaiting() {
    departures.current += 1;
    setIsBusy(false);
  }
  useWaitNotice(isBusy, stopWaiting);

  const execute: Execute = async (change, onShown) => {
    const requestSession = currentRequestSession();
    const name = findActionName(document.activeElement);
    const before = departures.current;
    const isAwaited = () => isShown() && departures.current === before;
    // a page that is closed or loaded anew in the middle of a copy would leave half of it behind
    const holdPage = (event: BeforeUnloadEvent) => event.preventDefault();
    async function make(): Promise<boolean> {
      try {
        // whoever has gone to another Portal while this waited has no such form there
        await assertSameSession(requestSession);
        await change(await refetchBeforeSave(cache, formStructureQuery(formId)));
        return true;
      } catch (failure) {
        showFailure(failure, isAwaited() ? '' : name);
        return false;
      }
    }
    async function takeTurn() {
      const isMade = await make();
      // also after a failure: what was done before it is there, and people must see it before they try again
      void invalidateAfterChange(cache, 'form', [formId]);
      const reading = cache.fetchQuery({ ...formStructureQuery(formId), staleTime: 0 });
      const isRead = await reading.then(
        () => true,
        () => false,
      );
      // the screen hears of the response a moment after it has come
      await new Promise((resolve) => setTimeout(resolve));
      window.removeEventListener('beforeunload', holdPage);
      if (isMade && isRead) onShown?.();
      return isMade;
    }
    // what was said about the last attempt is no longer true
    hideNotice();
    window.addEventListener('beforeunload', holdPage);
    return (await turns.take(takeTurn)) && isAwaited();
  };

  return { isBusy, execute, stopWaiting };
}
