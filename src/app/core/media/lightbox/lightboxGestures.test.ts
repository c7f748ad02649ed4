import { beforeEach, describe, expect, it } from 'vitest';
import { LightboxGestures, type LightboxView, WHOLE_IMAGE } from './lightboxGestures';

let view: LightboxView;
let gestures: LightboxGestures;
beforeEach(() => {
  view = WHOLE_IMAGE;
  gestures = new LightboxGestures((next) => {
    view = next;
  });
});

const finger = (id: number, x: number, y = 0) => gestures.addPointer({ id, x, y, isTouch: true });

describe('zoom', () => {
  it('stays between the whole image and six times its size, and centres the whole image', () => {
    for (let press = 0; press < 12; press++) gestures.zoomBy(0.5, { x: 40, y: 10 });
    expect(view.zoom).toBe(6);
    expect(view.pan).not.toEqual(WHOLE_IMAGE.pan);
    gestures.zoomBy(-9);
    expect(view).toEqual(WHOLE_IMAGE);
  });

  it('keeps the point under the pointer where it is', () => {
    gestures.zoomBy(1, { x: 100, y: -50 });
    expect(view.pan).toEqual({ x: -100, y: 50 });
    gestures.zoomBy(2, { x: 100, y: -50 });
    expect(view.pan).toEqual({ x: -300, y: 150 });
  });
});

describe('fingers', () => {
  it('stretch the image between them, and never make it smaller than the window', () => {
    finger(1, -50);
    finger(2, 50);
    gestures.movePointer(2, { x: 150, y: 0 });
    expect(view).toMatchObject({ zoom: 2, pan: { x: 50 }, isHeld: true });
    gestures.movePointer(2, { x: -40, y: 0 });
    expect(view).toMatchObject({ zoom: 1, pan: { x: 0, y: 0 } });
  });

  it.each([
    ['to the left', -60, 30, 'next'],
    ['to the right', 60, 30, 'previous'],
    ['too short', 50, 0, null],
    ['too steep', 60, 50, null],
  ])('lead to another image when they slide %s', (_, x, y, swipe) => {
    finger(1, 0);
    gestures.movePointer(1, { x, y });
    expect(view).toMatchObject({ pan: { x, y: 0 }, isHeld: true });
    expect(gestures.releasePointer(1)).toBe(swipe);
    expect(view).toEqual(WHOLE_IMAGE);
  });

  it('move an enlarged image instead', () => {
    gestures.zoomBy(0.5);
    finger(1, 0);
    gestures.movePointer(1, { x: 60, y: 30 });
    expect(gestures.releasePointer(1)).toBeNull();
    expect(view).toEqual({ zoom: 1.5, pan: { x: 60, y: 30 }, isHeld: false });
  });

  it('that have pinched change no image until all are lifted', () => {
    finger(1, 0);
    finger(2, 10);
    gestures.releasePointer(2);
    gestures.movePointer(1, { x: -100, y: 0 });
    expect(gestures.releasePointer(1)).toBeNull();
    finger(3, 0);
    gestures.movePointer(3, { x: -100, y: 0 });
    expect(gestures.releasePointer(3)).toBe('next');
  });
});

it('a mouse changes no image, nor does a touch that the device takes back', () => {
  gestures.addPointer({ id: 1, x: 0, y: 0, isTouch: false });
  gestures.movePointer(1, { x: -100, y: 0 });
  expect(gestures.releasePointer(1)).toBeNull();
  finger(2, 0);
  gestures.movePointer(2, { x: -100, y: 0 });
  expect(gestures.releasePointer(2, true)).toBeNull();
});
