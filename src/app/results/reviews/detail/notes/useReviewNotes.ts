/*
 * Connects one `ReviewNotes` object to the API, the query cache and the page's exit. Loaded
 * observations flow into it through an effect, its saves go out through `ApiClient`, and each
 * reload request invalidates the review so that fresh observations come back. Leaving first tries
 * to save, and asks the reviewer only if something would still be lost.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { ApiClient } from '../../../../../client/apiClient';
import { apiPath } from '../../../../../client/apiPath';
import type { ReviewRecord } from '../../../../../form/records/reviewRecords';
import { useProtectedExit } from '../../../../core/exit/useProtectedExit';
import { invalidateQueriesAfterChange } from '../../../../core/saving/invalidateQueriesAfterChange';
import { refetchBeforeSave } from '../../../../core/saving/refetchBeforeSave';
import { reviewQuery } from '../reviewQuery';
import { ReviewNotes } from './ReviewNotes';

/** Milliseconds to wait for notes to be saved when the reviewer leaves the page, before asking what to do. */
const EXIT_SAVE_TIMEOUT = 3000;

/** Returns the notes of the open review, and an exit that saves them before the user leaves. */
export function useReviewNotes(review: ReviewRecord) {
  const cache = useQueryClient();
  const { id, rodada, observacoes } = review;
  // Created in the state initializer, so that rerenders keep the unsaved texts and timers; its
  // requests use the `id` of the first render.
  const [notes] = useState(
    () =>
      new ReviewNotes({
        store(questionId, observacao) {
          const path = apiPath`/execucoes/revisoes/${id}/observacoes/${questionId}`;
          return observacao ? ApiClient.put(path, { observacao }) : ApiClient.delete(path);
        },
        readCurrentRound: async () => (await refetchBeforeSave(cache, reviewQuery(id))).rodada,
        reloadReview: () => void invalidateQueriesAfterChange(cache, 'review', [id]),
      }),
  );
  useEffect(() => {
    // Observations of earlier rounds are left out, as they would show up beside the corrected
    // answers.
    const present = observacoes.filter((observation) => observation.rodada === rodada);
    notes.updateNotesFromServer(
      rodada,
      new Map(present.map(({ pergunta_id, observacao }) => [pergunta_id, observacao])),
    );
  }, [notes, observacoes, rodada]);
  // The returned function becomes the effect's cleanup, so unmounting sends notes that are still
  // waiting for their debounce.
  useEffect(() => notes.onScreenOpen(), [notes]);

  const enabled = useSyncExternalStore(notes.subscribe, notes.hasUnsavedOrOrphanedNotes);
  const question = useProtectedExit({ enabled });
  const isLeaving = useRef(false);
  const exit = useProtectedExit({
    enabled,
    async onRequest(navigation) {
      if (isLeaving.current) return;
      isLeaving.current = true;
      // A save slower than this isn't cancelled; the race just yields false, and the reviewer is
      // asked.
      const timeout = new Promise<false>((resolve) => setTimeout(resolve, EXIT_SAVE_TIMEOUT, false));
      const isSaved = await Promise.race([notes.saveAllNotes(), timeout]);
      isLeaving.current = false;
      // Both checks are needed: `saveAllNotes` returns true even if orphaned notes remain.
      if (isSaved && !notes.hasUnsavedOrOrphanedNotes()) navigation();
      else question.requestExit(navigation);
    },
  });
  return { notes, requestExit: exit.requestExit, exitDialog: question.dialog };
}
