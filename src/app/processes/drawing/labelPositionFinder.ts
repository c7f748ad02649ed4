import type { ConnectionPath } from './connectionPaths';
import type { Box, Point } from './placement';

const LABEL_HEIGHT = 26;

/** Places the labels so that none covers another, as users click them. */
export function createLabelPositionFinder(cards: readonly Box[]) {
  const taken: Box[] = [];
  return ({ label, otherLabelPositions }: ConnectionPath, width: number): Point => {
    const around = ({ x, y }: Point): Box => ({
      x: x - width / 2,
      y: y - LABEL_HEIGHT / 2,
      width,
      height: LABEL_HEIGHT,
    });
    const isFree = (place: Point, boxes: readonly Box[] = taken) => {
      const box = around(place);
      return !boxes.some((other) => doBoxesOverlap(box, other));
    };
    let place = isFree(label)
      ? label
      : otherLabelPositions.find((other) => isFree(other) && isFree(other, cards));
    // no free position on the line: the label moves down
    for (let { x, y } = label; !place; y += LABEL_HEIGHT) if (isFree({ x, y })) place = { x, y };
    taken.push(around(place));
    return place;
  };
}

const doBoxesOverlap = (a: Box, b: Box) =>
  a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
