import { expect, test } from 'vitest';
import type { InkPoint } from './inkSurface';
import { SignatureDrawing } from './SignatureDrawing';

const at = (x: number): InkPoint => ({ x, y: 0.5 });

/** A surface whose images come out when the test says so; each tells how many strokes were on it. */
function signing() {
  const drawing = new SignatureDrawing();
  const drawn: (readonly InkPoint[])[] = [];
  const encodings: (() => void)[] = [];
  drawing.attach({
    fit: () => drawn.splice(0),
    wipe: () => drawn.splice(0),
    draw: (stroke) => drawn.push(stroke),
    encode: () => {
      const image = new Blob([String(drawn.length)]);
      return new Promise((resolve) => encodings.push(() => resolve(image)));
    },
  });
  const tap = (pointer: number, x: number) => {
    drawing.begin(pointer, at(x));
    drawing.end(pointer);
    return drawing.toFile().then((file) => file?.text() ?? null);
  };
  return { drawing, drawn, encodings, tap };
}

test('a stroke written while the one before is still on its way is in the last image', async () => {
  const { encodings, tap } = signing();
  const first = tap(1, 0.1);
  const second = tap(1, 0.2);
  encodings[1]?.();
  expect(await second).toBe('2');
  // what comes late must not replace the whole signature by half of it
  encodings[0]?.();
  expect(await first).toBeNull();
});

test('a signature that was cleared before its image was ready is not handed over', async () => {
  const { drawing, encodings, tap } = signing();
  const cleared = tap(1, 0.1);
  drawing.clear();
  const next = tap(1, 0.2);
  for (const finish of encodings) finish();
  expect([await cleared, await next]).toEqual([null, '1']);
});

test('only the finger that began a stroke draws it, and turning the phone brings it back whole', () => {
  const { drawing, drawn } = signing();
  drawing.begin(1, at(0.1));
  expect(drawing.begin(2, at(0.9))).toBe(false);
  drawing.extend(2, [at(0.8)]);
  drawing.extend(1, [at(0.2), at(0.3)]);
  expect(drawing.end(2)).toBe(false);
  expect(drawing.end(1)).toBe(true);
  drawing.extend(1, [at(0.4)]);

  drawing.redraw();
  expect(drawn).toEqual([[at(0.1), at(0.2), at(0.3)]]);
});
