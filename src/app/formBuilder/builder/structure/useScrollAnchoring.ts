/*
 * Records where a card stands before a move and, once the new order is in the DOM, scrolls by the
 * distance it travelled.
 */
import { useCallback, useLayoutEffect, useRef } from 'react';
import type { FormSection } from '../../../../form/records/formRecords';
import type { SectionOrQuestion } from '../builderItems';
import { cardElementId } from './cards';

/**
 * Scrolls along with a section or question that is moved, so that its buttons stay under the pointer. Call the returned
 * function before the move.
 */
export function useScrollAnchoring(sections: readonly FormSection[]) {
  const moved = useRef<{ part: SectionOrQuestion; index: number; top: number } | null>(null);
  // Lets the returned callback read the current sections while its identity never changes.
  const shown = useRef(sections);

  useLayoutEffect(() => {
    shown.current = sections;
    if (!moved.current) return;
    const { part, index, top } = moved.current;
    // The sections changed for another reason, so the record stays until the move arrives.
    if (findSectionOrQuestionIndex(sections, part.id) === index) return;
    moved.current = null;
    // A card that goes from 900 to 700 scrolls the window by -200, before the browser paints.
    window.scrollBy(0, getCardTop(part) - top);
  }, [sections]);

  return useCallback((part: SectionOrQuestion) => {
    moved.current = {
      part,
      index: findSectionOrQuestionIndex(shown.current, part.id),
      top: getCardTop(part),
    };
  }, []);
}

const findSectionOrQuestionIndex = (sections: readonly FormSection[], id: string) =>
  sections.flatMap((section) => [section, ...section.questions]).findIndex((part) => part.id === id);

/**
 * Adding `scrollY` gives a position in the document, so scrolling between the two measurements
 * doesn't distort the difference.
 */
const getCardTop = (part: SectionOrQuestion) =>
  (document.getElementById(cardElementId(part))?.getBoundingClientRect().top ?? 0) + window.scrollY;
