import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { identifyCurrentSession } from '../../../../client/session/requestSession';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import { invalidateQueriesAfterChange } from '../../../core/saving/invalidateQueriesAfterChange';
import { assertSameSession, refetchBeforeSave } from '../../../core/saving/refetchBeforeSave';
import { useRestoreFocusAfterWork } from '../../../core/widgets/focus/restoreFocus';
import { findActionName } from '../../../core/widgets/notices/actionName';
import { hideOutdatedNotice, showFailure } from '../../../core/widgets/notices/notice';
import { useServerWaitNotice } from '../../../core/widgets/notices/useServerWaitNotice';
import { useIsMounted } from '../../../core/widgets/useIsMounted';
import { formStructureQuery } from '../formStructure';
import { getFormChangeQueue } from './formChangeQueue';

/**
 * Runs `change` on the newest version of the form once earlier changes have ended, then reloads the form. Shows
 * failures to the user.
 *
 * Returns whether the change succeeded and the user still waits for it. After any success, `onShown` is called once the
 * page shows the changed form.
 */
export type ExecuteFormChange = (
  change: (newest: FormBuilderData) => Promise<unknown>,
  onShown?: () => void,
) => Promise<boolean>;

/** Runs the changes of one form. `isBusy` is true while the user waits for a running or queued change. */
export function useFormChangeQueue(formId: string) {
  const cache = useQueryClient();
  const [changeQueue] = useState(() => getFormChangeQueue(formId));
  const [isBusy, setIsBusy] = useState(changeQueue.hasPendingChanges);
  const isShown = useIsMounted();
  /** How often the user has stopped waiting for a response. */
  const stoppedWaits = useRef(0);
  useEffect(() => changeQueue.subscribeToPendingChanges(setIsBusy), [changeQueue]);
  useRestoreFocusAfterWork(isBusy);

  function stopWaiting() {
    stoppedWaits.current += 1;
    setIsBusy(false);
  }
  useServerWaitNotice(isBusy, stopWaiting);

  const execute: ExecuteFormChange = async (change, onShown) => {
    const requestSession = identifyCurrentSession();
    const name = findActionName(document.activeElement);
    const stoppedBefore = stoppedWaits.current;
    const isAwaited = () => isShown() && stoppedWaits.current === stoppedBefore;
    // closing the page while a section is copied would leave the copy incomplete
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
      // reloads even after a failure, as part of the change may be stored
      void invalidateQueriesAfterChange(cache, 'form', [formId]);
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
    return (await changeQueue.enqueueFormChange(changeAndReload)) && isAwaited();
  };

  return { isBusy, execute, stopWaiting };
}
