import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { responseForSameSession } from '../../../../../client/session/requestSession';
import type { ReviewRecord } from '../../../../../form/records/reviewRecords';
import { getStatusLabel, REVIEW_STATUSES } from '../../../../../form/statuses';
import { inflect, phrase } from '../../../../../text/words/agreement';
import { invalidateAfterChange } from '../../../../core/saving/invalidateAfterChange';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import { showSuccessNotice, showWarningNotice } from '../../../../core/widgets/notices/notice';
import { useIsMounted } from '../../../../core/widgets/useIsMounted';
import { isOpenReview } from '../../openReviews';
import { reviewName } from './ReviewBox';

export interface ReviewChange {
  review: ReviewRecord;
  words: PortalWords;
  onClose: () => void;
}

interface ReviewChangeOptions {
  /** What was written in the dialog. */
  text?: string;
  /** What people read once it is done. */
  doneText: string;
  /** The review is as the dialog would make it: an earlier try has done that, and only its response got lost. */
  isDone: boolean;
}

/**
 * Sends a dialog's change of the review; the screen and all lists show then what has become of it. `overText` tells why
 * there is nothing left to change: the dialog closes with it, unless it holds a text that would be lost.
 */
export function useReviewChange(change: ReviewChange, { text = '', doneText, isDone }: ReviewChangeOptions) {
  const { review, words, onClose } = change;
  const { id, execucao_id, rodada } = review;
  const cache = useQueryClient();
  const isShown = useIsMounted();
  const [isSending, setIsSending] = useState(false);
  const [openedRound] = useState(rodada);

  const overText = isSending ? '' : overTextOf(review, openedRound, words);
  const isLost = text !== '' && text !== review.comentario;
  const closes = !isSending && (isDone || (overText !== '' && !isLost));
  const giveUp = useEffectEvent(() => {
    if (isDone) showSuccessNotice(doneText);
    else showWarningNotice(overText);
    onClose();
  });
  useEffect(() => {
    if (closes) giveUp();
  }, [closes]);

  async function send(request: Promise<unknown>) {
    const renewAll = () =>
      Promise.all([
        invalidateAfterChange(cache, 'review', [id]),
        invalidateAfterChange(cache, 'execution', [execucao_id]),
      ]);
    setIsSending(true);
    try {
      await responseForSameSession(request);
    } catch (failure) {
      setIsSending(false);
      void renewAll();
      throw failure;
    }
    await renewAll();
    // on the next review's page it would be taken for that one's
    showSuccessNotice(isShown() ? doneText : `${reviewName(review)}: ${doneText}`);
    if (isShown()) onClose();
  }

  return { send, overText };
}

/** Why there is nothing left to change in a review that was opened in the given round; empty while there is. */
export function overTextOf(
  { status, rodada }: ReviewRecord,
  openedRound: number,
  words: PortalWords,
): string {
  if (!isOpenReview(status)) {
    const now = getStatusLabel(REVIEW_STATUSES, status);
    return `${phrase('A', words.review)} não está mais em aberto. Status atual: ${now}.`;
  }
  // a colleague has sent it back, and it has come again: nobody decides on answers that they haven't read
  return rodada === openedRound ? '' : correctedText(words);
}

const correctedText = ({ execution }: PortalWords) =>
  `${phrase('A', execution)} foi ${inflect('corrigida', execution)} nesse meio-tempo. Confira as novas respostas.`;
