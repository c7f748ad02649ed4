import { type KeyboardEvent, type PointerEvent, useState } from 'react';
import { clampColumnWidth } from '../../columns/gridColumns';
import type { PlacedColumn } from './columnLayout';

type Widths = Record<string, number>;

const KEY_STEP = 20;

/**
 * Resizes a column by the edge of its heading. `onResize` is only called on release, so that thousands of cells don't
 * re-render during the drag.
 */
export function useColumnResizing<Row>(
  columns: PlacedColumn<Row>[],
  onResize: ((widths: Widths) => void) | undefined,
) {
  const [dragged, setDragged] = useState<Widths | null>(null);
  if (!onResize) return { dragged, grip: undefined };

  const allowed = (key: string, width: number) =>
    clampColumnWidth(width, columns.find((column) => column.key === key)?.leastWidth);

  /**
   * Returns the present widths of all columns, with one changed. All get a fixed width: if others shrank to make room,
   * the edge would move away from the pointer.
   */
  function measureWidths(grip: HTMLElement, change: number): Widths {
    const widths: Widths = {};
    for (const heading of grip.closest('tr')?.querySelectorAll<HTMLElement>('[data-column]') ?? []) {
      const key = heading.dataset.column ?? '';
      widths[key] = allowed(key, heading.offsetWidth + (heading.contains(grip) ? change : 0));
    }
    return widths;
  }

  function startDrag(press: PointerEvent<HTMLElement>) {
    // keeps the press from sorting or dragging the heading
    press.preventDefault();
    press.stopPropagation();
    const grip = press.currentTarget;
    const key = grip.closest<HTMLElement>('[data-column]')?.dataset.column ?? '';
    const before = measureWidths(grip, 0);
    const released = new AbortController();
    const { signal } = released;
    let widths = before;

    const move = ({ clientX }: { clientX: number }) => {
      const width = allowed(key, (before[key] ?? 0) + clientX - press.clientX);
      widths = { ...before, [key]: width };
      setDragged(widths);
    };
    const end = ({ type }: Event) => {
      released.abort();
      setDragged(null);
      if (type === 'pointerup' && widths !== before) onResize?.(widths);
    };
    grip.setPointerCapture(press.pointerId);
    grip.addEventListener('pointermove', move, { signal });
    grip.addEventListener('pointerup', end, { signal });
    grip.addEventListener('pointercancel', end, { signal });
  }

  function resizeByKey(event: KeyboardEvent<HTMLElement>) {
    const steps = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (!steps) return;
    event.preventDefault();
    onResize?.(measureWidths(event.currentTarget, steps * KEY_STEP));
  }

  return { dragged, grip: { onPointerDown: startDrag, onKeyDown: resizeByKey } };
}
