/*
 * Drives `LightboxGestures` without a DOM: the tests feed it pointers and zoom steps, then check
 * the last view its callback reported and the swipe that a release returns. Both shared variables
 * are set anew before each test, so no finger or zoom carries over.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { LightboxGestures, type LightboxView, WHOLE_IMAGE } from './lightboxGestures';

let view: LightboxView;
let gestures: LightboxGestures;
beforeEach(() => {
  // The constructor reports no view, so the first one is set here.
  view = WHOLE_IMAGE;
  gestures = new LightboxGestures((next) => {
    view = next;
  });
});

const finger = (id: number, x: number, y = 0) => gestures.addPointer({ id, x, y, isTouch: true });

describe('zoom', () => {
  it('zooms an image in up to six times its size, and out only until the whole image is visible', () => {
    // Ten steps reach 1 + 10 × 0.5 = 6, and the last two must not exceed it.
    for (let press = 0; press < 12; press++) gestures.zoomBy(0.5, { x: 40, y: 10 });
    expect(view.zoom).toBe(6);
    expect(view.pan).not.toEqual(WHOLE_IMAGE.pan);
    gestures.zoomBy(-9);
    expect(view).toEqual(WHOLE_IMAGE);
  });

  it('keeps the part of an image that is under the pointer in place while zooming', () => {
    gestures.zoomBy(1, { x: 100, y: -50 });
    // The pan is anchor − (anchor − pan) × factor: 100 − 100 × 2 = −100, then from zoom 2 to 4,
    // 100 − 200 × 2 = −300.
    expect(view.pan).toEqual({ x: -100, y: 50 });
    gestures.zoomBy(2, { x: 100, y: -50 });
    expect(view.pan).toEqual({ x: -300, y: 150 });
  });
});

describe('touch', () => {
  it('a pinch with two fingers zooms the image, but never makes it smaller than the screen', () => {
    finger(1, -50);
    finger(2, 50);
    gestures.movePointer(2, { x: 150, y: 0 });
    // The distance grows from 100 to 200, which doubles the zoom, and the image follows the
    // midpoint from 0 to 50.
    expect(view).toMatchObject({ zoom: 2, pan: { x: 50 }, isHeld: true });
    gestures.movePointer(2, { x: -40, y: 0 });
    expect(view).toMatchObject({ zoom: 1, pan: { x: 0, y: 0 } });
  });

  // A swipe needs 56 pixels sideways and over 1.25 times its vertical travel: 60 is enough for 30
  // (37.5), but not for 50 (62.5).
  it.each([
    ['to the left', -60, 30, 'next'],
    ['to the right', 60, 30, 'previous'],
    ['too short', 50, 0, null],
    ['too steep', 60, 50, null],
  ])('opens the next or previous image only after a long, horizontal swipe: %s', (_, x, y, swipe) => {
    finger(1, 0);
    gestures.movePointer(1, { x, y });
    expect(view).toMatchObject({ pan: { x, y: 0 }, isHeld: true });
    expect(gestures.releasePointer(1)).toBe(swipe);
    expect(view).toEqual(WHOLE_IMAGE);
  });

  it('a swipe moves an enlarged image instead of changing to the next one', () => {
    gestures.zoomBy(0.5);
    finger(1, 0);
    gestures.movePointer(1, { x: 60, y: 30 });
    expect(gestures.releasePointer(1)).toBeNull();
    expect(view).toEqual({ zoom: 1.5, pan: { x: 60, y: 30 }, isHeld: false });
  });

  it('ignores swipes after a pinch until all fingers were lifted', () => {
    finger(1, 0);
    finger(2, 10);
    // The remaining finger starts a pan, but can't swipe because the pinch is remembered.
    gestures.releasePointer(2);
    gestures.movePointer(1, { x: -100, y: 0 });
    expect(gestures.releasePointer(1)).toBeNull();
    finger(3, 0);
    gestures.movePointer(3, { x: -100, y: 0 });
    expect(gestures.releasePointer(3)).toBe('next');
  });
});

it('does not open the next image after a mouse drag or a cancelled touch', () => {
  gestures.addPointer({ id: 1, x: 0, y: 0, isTouch: false });
  gestures.movePointer(1, { x: -100, y: 0 });
  expect(gestures.releasePointer(1)).toBeNull();
  finger(2, 0);
  gestures.movePointer(2, { x: -100, y: 0 });
  expect(gestures.releasePointer(2, true)).toBeNull();
});
