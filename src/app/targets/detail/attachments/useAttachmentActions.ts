/*
 * Takes files from choice to storage and attachments through removal. Chosen files become pending
 * uploads that are sent at once, and each reports its stages to one reducer. A stored attachment
 * goes into the cached list, a removed one leaves it, and then the target's file queries are
 * invalidated.
 */
import { notifyManager, useQueryClient } from '@tanstack/react-query';
import { useReducer, useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { errorText } from '../../../../client/errors';
import type { TargetAttachment } from '../../../../client/records/target';
import { invalidateQueriesAfterChange } from '../../../core/saving/invalidateQueriesAfterChange';
import { showFailure } from '../../../core/widgets/notices/notice';
import { useIsMounted } from '../../../core/widgets/useIsMounted';
import { useTargetDetailQueryKeys } from '../detailQueries';
import {
  attachmentUploadsReducer,
  createPendingUploads,
  type PendingTargetUpload,
  type UploadEvent,
} from './pendingUploads';
import { uploadAttachment } from './uploadAttachment';

/** Uploads attachments to a target in parallel, and removes them. */
export function useAttachmentActions(targetId: string) {
  const queryClient = useQueryClient();
  const keys = useTargetDetailQueryKeys(targetId);
  const [uploads, dispatch] = useReducer(attachmentUploadsReducer, []);
  const [removedIds, setRemovedIds] = useState<string[]>([]);
  const isShown = useIsMounted();
  const refresh = () => invalidateQueriesAfterChange(queryClient, 'targetFiles', [targetId]);
  /** Updates the list between presses, as a button that moves while it is pressed misses the click. */
  const dispatchBetweenPresses = (event: UploadEvent) => notifyManager.schedule(() => dispatch(event));

  // Also serves as `resend`: the same upload object goes out again with unchanged ids.
  async function send(upload: PendingTargetUpload) {
    const { id } = upload;
    dispatch({ type: 'sendingStarted', id });
    try {
      const stored = await uploadAttachment(targetId, upload, (progress) =>
        dispatch({ type: 'progressed', id, progress }),
      );
      // The batch delivers the new list and the upload's arrival together. The updater returns
      // undefined without a stored attachment or a loaded list, which leaves the cache as it is.
      // An entry with the same id is replaced, not doubled.
      notifyManager.batch(() => {
        // shows the attachment at once, before the list is reloaded
        queryClient.setQueryData<TargetAttachment[]>(
          keys.attachments,
          (list) => stored && list && [stored, ...list.filter((known) => known.id !== stored.id)],
        );
        dispatchBetweenPresses({ type: 'arrived', id });
      });
      await refresh();
    } catch (failure) {
      // Once the page is gone, nobody sees the reducer's state, so a notice names the file
      // instead.
      if (isShown()) dispatchBetweenPresses({ type: 'failed', id, error: errorText(failure) });
      else showFailure(failure, `Envio de ${upload.file.name}`);
    }
  }

  async function remove({ id }: TargetAttachment) {
    // Updates from the previous ids, as several removals may overlap.
    setRemovedIds((ids) => [...ids, id]);
    try {
      await ApiClient.delete(apiPath`/alvos/${targetId}/anexos/${id}`);
      queryClient.setQueryData<TargetAttachment[]>(keys.attachments, (list) =>
        list?.filter((other) => other.id !== id),
      );
    } catch (failure) {
      // no error message, as the reloaded list shows the result
      console.warn(failure);
    }
    // The id stays marked until the refresh has ended. After a failed request it is unmarked too,
    // and the entry counts as a normal one again.
    await refresh();
    setRemovedIds((ids) => ids.filter((other) => other !== id));
  }

  return {
    uploads,
    add(files: File[]) {
      const chosen = createPendingUploads(files);
      dispatch({ type: 'filesChosen', uploads: chosen });
      // Not awaited, so that the files are sent in parallel. `send` handles the failure of its own
      // upload.
      for (const upload of chosen) send(upload);
    },
    resend: send,
    dismiss({ id }: PendingTargetUpload) {
      dispatch({ type: 'dismissed', id });
      // reloads the list, as the file may be stored if only the response got lost
      refresh();
    },
    remove,
    isBeingRemoved: ({ id }: TargetAttachment) => removedIds.includes(id),
  };
}

export type AttachmentActions = ReturnType<typeof useAttachmentActions>;
