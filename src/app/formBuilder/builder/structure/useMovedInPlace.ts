import { useCallback, useLayoutEffect, useRef } from 'react';
import type { FormSection } from '../../../../form/records/formRecords';
import type { BuilderPart } from '../builderItems';
import { cardId } from './cards';

/**
 * A part that is moved stays where it is in the window, and its neighbour passes it by: the buttons under the pointer
 * remain its own. To be told of a part before it moves.
 */
export function useMovedInPlace(sections: readonly FormSection[]) {
  const moved = useRef<{ part: BuilderPart; place: number; top: number } | null>(null);
  const shown = useRef(sections);

  useLayoutEffect(() => {
    shown.current = sections;
    if (!moved.current) return;
    const { part, place, top } = moved.current;
    if (placeOf(sections, part.id) === place) return;
    moved.current = null;
    window.scrollBy(0, topOf(part) - top);
  }, [sections]);

  return useCallback((part: BuilderPart) => {
    moved.current = { part, place: placeOf(shown.current, part.id), top: topOf(part) };
  }, []);
}

const placeOf = (sections: readonly FormSection[], id: string) =>
  sections.flatMap((section) => [section, ...section.questions]).findIndex((part) => part.id === id);

const topOf = (part: BuilderPart) =>
  (document.getElementById(cardId(part))?.getBoundingClientRect().top ?? 0) + window.scrollY;
