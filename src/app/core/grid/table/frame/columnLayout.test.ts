/*
 * Checks how `computeColumnLayout` shares out free width. It compares CSS strings, as only the
 * browser can resolve the viewport's width.
 */
import { expect, it } from 'vitest';
import { computeColumnLayout, type PlacedColumn } from './columnLayout';
import { VIEWPORT_WIDTH } from './useTableViewportWidth';

const column = (key: string, minWidth: number, isFixed = false): PlacedColumn<unknown> => ({
  key,
  minWidth,
  isFixed,
  label: key,
  text: () => '',
});

it('if a table is narrower than the screen, widens only columns that the user hasn’t resized', () => {
  const columns = [column('acoes', 88, true), column('id', 100, true), column('a', 100), column('b', 300)];
  const layout = computeColumnLayout(columns, { a: 150 }, 900);
  expect(layout).toMatchObject({ offsets: [0, 88, undefined, undefined], fixedWidth: 188 });
  // 638 is 88 + 100 + 150 + 300, with the chosen 150 instead of the minimum of `a`.
  expect(layout.tableWidth).toBe(`max(638px, 900px, ${VIEWPORT_WIDTH})`);
  expect(layout.widths.slice(0, 3)).toEqual(['88px', '100px', '150px']);
  // Only `b` can grow, so its share is 300 / 300 = 1.
  expect(layout.widths[3]).toBe(`calc(300px + (max(638px, 900px, ${VIEWPORT_WIDTH}) - 638px) * 1)`);
});

it('if the user has resized all columns, only the last one fills the remaining width', () => {
  // The chosen 60 and 90 are below the minimum widths but kept, as the layout doesn't clamp them.
  const { widths } = computeColumnLayout([column('a', 100), column('b', 300)], { a: 60, b: 90 });
  expect(widths).toEqual(['60px', `calc(90px + (max(150px, 0px, ${VIEWPORT_WIDTH}) - 150px) * 1)`]);
});
