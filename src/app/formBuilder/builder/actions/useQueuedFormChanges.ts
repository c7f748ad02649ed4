import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { getCurrentRequestSession } from '../../../../client/session/requestSession';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import { invalidateAfterChange } from '../../../core/saving/invalidateAfterChange';
import { assertSameSession, refetchBeforeSave } from '../../../core/saving/refetchBeforeSave';
import { useRestoreFocusAfterWork } from '../../../core/widgets/focus/restoreFocus';
import { findActionName } from '../../../core/widgets/notices/actionName';
import { hideOutdatedNotice, showFailure } from '../../../core/widgets/notices/notice';
import { useServerWaitNotice } from '../../../core/widgets/notices/useServerWaitNotice';
import { useIsMounted } from '../../../core/widgets/useIsMounted';
import { formStructureQuery } from '../formStructure';
import { getFormChangeQueue } from './formChangeQueue';

/**
 * Changes the newest version of the form, after all earlier changes have ended, and reads it again. Shows failures to
 * the user.
 *
 * Returns whether it succeeded, but false if the user has left or stopped waiting. `onShown` is called after any
 * success, once the page has the new form.
 */
export type ExecuteFormChange = (
  change: (newest: FormBuilderData) => Promise<unknown>,
  onShown?: () => void,
) => Promise<boolean>;

/** Runs the changes of one form. `isBusy` is true while the user waits for a running or queued change. */
export function useQueuedFormChanges(formId: string) {
  const cache = useQueryClient();
  const [changeQueue] = useState(() => getFormChangeQueue(formId));
  const [isBusy, setIsBusy] = useState(changeQueue.hasPending);
  const isShown = useIsMounted();
  /** How often the user has stopped waiting for a response. */
  const stoppedWaits = useRef(0);
  useEffect(() => changeQueue.subscribeToPending(setIsBusy), [changeQueue]);
  useRestoreFocusAfterWork(isBusy);

  function stopWaiting() {
    stoppedWaits.current += 1;
    setIsBusy(false);
  }
  useServerWaitNotice(isBusy, stopWaiting);

  const execute: ExecuteFormChange = async (change, onShown) => {
    const requestSession = getCurrentRequestSession();
    const name = findActionName(document.activeElement);
    const stoppedBefore = stoppedWaits.current;
    const isAwaited = () => isShown() && stoppedWaits.current === stoppedBefore;
    // closing or reloading the page during a copy would leave the copy incomplete
    const preventUnload = (event: BeforeUnloadEvent) => event.preventDefault();
    async function changeNewestForm(): Promise<boolean> {
      try {
        // fails if the user has switched to another Portal while the change was queued
        await assertSameSession(requestSession);
        await change(await refetchBeforeSave(cache, formStructureQuery(formId)));
        return true;
      } catch (failure) {
        showFailure(failure, isAwaited() ? '' : name);
        return false;
      }
    }
    async function changeAndReload() {
      const isChanged = await changeNewestForm();
      // after a failure, too: part of the change may be stored, which the user must see before trying again
      void invalidateAfterChange(cache, 'form', [formId]);
      const reading = cache.fetchQuery({ ...formStructureQuery(formId), staleTime: 0 });
      const isReloaded = await reading.then(
        () => true,
        () => false,
      );
      // the query cache updates the page one tick later
      await new Promise((resolve) => setTimeout(resolve));
      window.removeEventListener('beforeunload', preventUnload);
      if (isChanged && isReloaded) onShown?.();
      return isChanged;
    }
    // the notice about the last attempt is outdated
    hideOutdatedNotice();
    window.addEventListener('beforeunload', preventUnload);
    return (await changeQueue.enqueueChange(changeAndReload)) && isAwaited();
  };

  return { isBusy, execute, stopWaiting };
}
