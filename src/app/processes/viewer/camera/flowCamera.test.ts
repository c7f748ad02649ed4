/*
 * Checks the camera without a browser, by feeding it window sizes, drawing bounds and pointer
 * positions and reading back its zoom and the drawing point under a place in the window. Expected
 * numbers follow from the room that the camera leaves free: 1000 - 2 × 16 = 968 pixels across and
 * 600 - 2 × 56 = 488 down.
 */
import { expect, it } from 'vitest';
import { FlowCamera } from './flowCamera';

/** Camera with a window of 1000 by 600 pixels and a drawing of any size. */
function look(width = 4000, height = 1000) {
  const camera = new FlowCamera();
  // The bounds must come first: setting them moves nothing, and it is the resize that fits the
  // drawing.
  camera.setDrawingBounds({ x: 0, y: 0, width, height });
  camera.onWindowResize({ width: 1000, height: 600 });
  return camera;
}
const middle = { x: 500, y: 300 };

it.each([
  ['a small drawing, without enlarging it', 400, 300, 1],
  ['a wide drawing', 4000, 1000, 968 / 4000],
  ['a very wide drawing', 40_000, 1000, 968 / 40_000],
  ['a high drawing, between the bars above and below', 400, 1000, 488 / 1000],
])('after opening, the whole process diagram fits into the window: %s', (_, width, height, zoom) => {
  const camera = look(width, height);
  expect(camera.getView().zoom).toBeCloseTo(zoom);
  const { x, y } = camera.toDrawingPoint(middle);
  expect([Math.round(x), Math.round(y)]).toEqual([width / 2, height / 2]);
});

it('keeps the point under the pointer in place while zooming the process diagram', () => {
  const camera = look();
  const place = { x: 800, y: 100 };
  const point = camera.toDrawingPoint(place);
  // A step is at most a quarter of the current zoom, so the first one adds 0.0605 to 0.242 instead
  // of 0.08. Sixty turns are more than enough to reach the limit.
  for (let turn = 0; turn < 60; turn += 1) camera.zoomBy(0.08, place);
  expect(camera.getView().zoom).toBe(2.5);
  expect(camera.toDrawingPoint(place).x).toBeCloseTo(point.x);
  for (let turn = 0; turn < 60; turn += 1) camera.zoomBy(-0.08, place);
  // The fitting zoom of 0.242 lies below the usual minimum of 0.25 and becomes the lower limit.
  expect(camera.getView().zoom).toBeCloseTo(968 / 4000);
});

it('doesn’t zoom out any further if the whole process diagram is already visible', () => {
  const camera = look(20_000);
  const { zoom } = camera.getView();
  camera.zoomBy(-0.15);
  expect(camera.getView().zoom).toBe(zoom);
});

it('centres a selected stage, and keeps it centred when the window becomes narrower', () => {
  const camera = look();
  camera.zoomToPoint({ x: 3000, y: 200 });
  expect(camera.getView().zoom).toBe(0.85);
  // The middle moves from 500 to 305, so the drawing shifts left by 195.
  camera.onWindowResize({ width: 610, height: 600 });
  expect(camera.toDrawingPoint({ x: 305, y: 300 })).toEqual({ x: 3000, y: 200 });
});

it('moves the process diagram only if a narrower window would hide the selected point', () => {
  const camera = look();
  camera.zoomToPoint({ x: 2000, y: 500 });
  const before = camera.getView().pan;
  // 950 is still within the 40 pixels kept free at the edge, as 960 is the last visible position.
  const atTheEdge = camera.toDrawingPoint({ x: 950, y: 300 });
  camera.revealPoint(atTheEdge);
  expect(camera.getView().pan).toEqual(before);
  // The shift by 195 puts the point at 755, beyond the new limit of 570, so it is centred.
  camera.onWindowResize({ width: 610, height: 600 });
  expect(camera.toDrawingPoint({ x: 305, y: 300 }).x).toBeCloseTo(atTheEdge.x);
});

it('keeps the zoom of the process diagram if the window is resized while the user drags', () => {
  const camera = look(20_000);
  const { zoom } = camera.getView();
  camera.onPointerPress(1, middle);
  // Without the pointer held, this would fit the drawing again, with a zoom of 1358 / 20,000.
  camera.onWindowResize({ width: 1390, height: 600 });
  camera.onPointerMove(1, { x: 510, y: 300 });
  expect(camera.getView().zoom).toBe(zoom);
});

it('moves the process diagram with one finger, and zooms it with two', () => {
  const camera = look();
  camera.zoomToPoint({ x: 2000, y: 500 });
  const held = camera.toDrawingPoint({ x: 400, y: 300 });
  camera.onPointerPress(1, { x: 400, y: 300 });
  camera.onPointerMove(1, { x: 300, y: 250 });
  // the details panel closes during the drag
  camera.onWindowResize({ width: 1390, height: 600 });
  expect(camera.toDrawingPoint({ x: 300, y: 250 }).x).toBeCloseTo(held.x);
  camera.onPointerPress(2, { x: 500, y: 250 });
  // The fingers go from 200 to 400 pixels apart, which doubles the zoom of 0.85.
  camera.onPointerMove(2, { x: 700, y: 250 });
  expect(camera.getView().zoom).toBeCloseTo(1.7);
  expect(camera.toDrawingPoint({ x: 300, y: 250 }).x).toBeCloseTo(held.x);
  // One finger is still down after this, so the drawing remains held until the second release.
  camera.onPointerRelease(1);
  camera.onPointerRelease(2);
  expect(camera.getView().isHeld).toBe(false);
});
