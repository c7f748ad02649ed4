/*
 * Checks that a signature takes strokes from one pointer at a time, and that clearing it starts
 * the image afresh.
 */
import { expect, test } from 'vitest';
import type { InkPoint } from './inkSurface';
import { SignatureDrawing } from './SignatureDrawing';

const at = (x: number): InkPoint => ({ x, y: 0.5 });

/** A drawing on a fake surface, whose image is the number of strokes. */
function createTestDrawing() {
  const drawing = new SignatureDrawing();
  const drawn: (readonly InkPoint[])[] = [];
  drawing.attachSurface({
    // Empties the list, as resizing empties a canvas, so a redraw has to bring back the strokes
    // from their stored points.
    fitToScreen: () => drawn.splice(0),
    clear: () => drawn.splice(0),
    draw: (stroke) => drawn.push(stroke),
    toPng: () => new Blob([String(drawn.length)]),
  });
  return { drawing, drawn };
}

test('the signature’s image contains all strokes since the signature was last cleared', async () => {
  const { drawing } = createTestDrawing();
  const images = [0.1, 0.2, 0.3].map((x) => {
    // Clears before the third stroke, so the count falls from 2 to 0 and that stroke makes it 1.
    if (x === 0.3) drawing.clearSignature();
    drawing.beginStroke(1, at(x));
    drawing.endStroke(1);
    return drawing.toImageFile()?.text();
  });
  expect(await Promise.all(images)).toEqual(['1', '2', '1']);
});

test('ignores a second finger while the first one draws the signature', () => {
  const { drawing, drawn } = createTestDrawing();
  drawing.beginStroke(1, at(0.1));
  expect(drawing.beginStroke(2, at(0.9))).toBe(false);
  drawing.extendStroke(2, [at(0.8)]);
  drawing.extendStroke(1, [at(0.2), at(0.3)]);
  expect(drawing.endStroke(2)).toBe(false);
  expect(drawing.endStroke(1)).toBe(true);
  // Pointer 1 has already ended its stroke, so 0.4 is dropped.
  drawing.extendStroke(1, [at(0.4)]);

  // Replaces the two pieces drawn so far, [0.1] and [0.1, 0.2, 0.3], with the one stored stroke.
  drawing.redrawSignature();
  expect(drawn).toEqual([[at(0.1), at(0.2), at(0.3)]]);
});
