/*
 * Reads the linked answer and the evidence type from the address and looks the answer up in the
 * loaded content. One effect scrolls to its row or card, and another waits until the media has
 * loaded or failed, then opens the linked evidence at most once. The match is also returned to the
 * caller.
 */
import { useEffect, useRef } from 'react';
import { useSearchParams } from 'react-router';
import { scrollToCard } from '../../core/widgets/focus/scrollToCard';
import type { PreviewMedia } from '../evidence/evidenceGroups';
import { findLinkedAnswer, findLinkedEvidence } from './linkedAnswer';
import type { LoadedResult } from './useExecutionResult';

/** Scrolls to the answer that the address names, and opens its photos or signature. */
export function useOpenLinkedAnswer({ content, media, mediaQuery }: LoadedResult, onPreview: PreviewMedia) {
  const [parameters] = useSearchParams();
  const type = parameters.get('tipo') ?? parameters.get('midia_tipo');
  const linked = findLinkedAnswer(content, parameters.get('resposta') ?? parameters.get('resposta_id'));
  const answerId = linked && (linked.answer?.id ?? linked.question.id);
  const isSettled = media !== undefined || mediaQuery.isError;
  const isOpened = useRef(false);

  useEffect(() => {
    // the answer is a table row or a card
    const shown =
      document.getElementById(`answer-row-${answerId}`) ?? document.getElementById(`answer-card-${answerId}`);
    if (shown) scrollToCard(shown);
  }, [answerId]);

  useEffect(() => {
    if (!linked || !isSettled || isOpened.current) return;
    // Set before the lookup, so a link without matching evidence counts as handled too, and a
    // later change of media or `onPreview` opens nothing over what the user is doing.
    isOpened.current = true;
    const evidence = findLinkedEvidence(linked, type);
    if (evidence) onPreview(...evidence);
  }, [linked, isSettled, type, onPreview]);

  return linked;
}
