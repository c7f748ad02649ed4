import { useCallback, useLayoutEffect, useRef } from 'react';
import type { FormSection } from '../../../../form/records/formRecords';
import type { BuilderPart } from '../builderItems';
import { cardId } from './cards';

/**
 * Scrolls along with a section or question that is moved, so that its buttons stay under the pointer. Call the returned
 * function before the move.
 */
export function useMovedInPlace(sections: readonly FormSection[]) {
  const moved = useRef<{ part: BuilderPart; index: number; top: number } | null>(null);
  const shown = useRef(sections);

  useLayoutEffect(() => {
    shown.current = sections;
    if (!moved.current) return;
    const { part, index, top } = moved.current;
    if (indexOf(sections, part.id) === index) return;
    moved.current = null;
    window.scrollBy(0, topOf(part) - top);
  }, [sections]);

  return useCallback((part: BuilderPart) => {
    moved.current = { part, index: indexOf(shown.current, part.id), top: topOf(part) };
  }, []);
}

const indexOf = (sections: readonly FormSection[], id: string) =>
  sections.flatMap((section) => [section, ...section.questions]).findIndex((part) => part.id === id);

const topOf = (part: BuilderPart) =>
  (document.getElementById(cardId(part))?.getBoundingClientRect().top ?? 0) + window.scrollY;
