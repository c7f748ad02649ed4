import { Box } from '@mui/material';
import { type FocusEvent, type PointerEvent, type ReactNode, useCallback, useSyncExternalStore } from 'react';
import type { Point } from '../../drawing/placement';
import { slideStage } from '../view/stageDrag';
import type { FlowView } from '../view/useFlowView';
import { followPointer } from './followPointer';

const WHEEL_STEP = 0.08;
/** `deltaY` for one step of a mouse wheel; touchpads send many smaller values. */
const WHEEL_NOTCH = 100;
/** Zoom below which only names are readable. */
const FAR = 0.5;
export const CANVAS_GROUND = '#f8fafc';

interface FlowWindowProps {
  view: FlowView;
  onMoveStage: (id: string, offset: Point) => void;
  /** Doesn't render again when the user moves or zooms the diagram. */
  children: ReactNode;
}

/** Visible part of the diagram, which the user moves and zooms by mouse, touch or wheel. */
export function FlowWindow({ view, onMoveStage, children }: FlowWindowProps) {
  const { camera, geometry, placement, selected, act } = view;
  const { zoom, pan, isHeld } = useSyncExternalStore(camera.subscribe, camera.read);

  const watch = useCallback(
    (element: HTMLElement | null) => {
      if (!element) return;
      const observer = new ResizeObserver(() =>
        camera.resize({ width: element.clientWidth, height: element.clientHeight }),
      );
      observer.observe(element);
      const turn = (event: WheelEvent) => {
        // keeps the page from scrolling, which only works in a listener that isn't passive
        event.preventDefault();
        const notches = Math.max(-1, Math.min(1, -event.deltaY / WHEEL_NOTCH));
        camera.zoomBy(notches * WHEEL_STEP, placeIn(element, event));
      };
      element.addEventListener('wheel', turn, { passive: false });
      return () => {
        observer.disconnect();
        element.removeEventListener('wheel', turn);
      };
    },
    [camera],
  );

  function press(event: PointerEvent<HTMLElement>) {
    if (event.button !== 0 || !(event.target instanceof Element)) return;
    const stageId = event.target.closest<HTMLElement>('[data-node-id]')?.dataset.nodeId;
    // touch never drags a card: on a small screen, cards fill nearly everything
    const isFinger = event.pointerType === 'touch';
    if (stageId && !isFinger) dragStage(event, stageId);
    else if (isFinger || !event.target.closest('[data-no-drag]')) dragCanvas(event);
  }

  function dragCanvas(event: PointerEvent<HTMLElement>) {
    const { pointerId } = event;
    const start = placeIn(event.currentTarget, event);
    camera.press(pointerId, start);
    followPointer(event, {
      begin: () => selected && act.deselect(),
      move: ({ x, y }) => camera.move(pointerId, { x: start.x + x, y: start.y + y }),
      end: () => camera.release(pointerId),
    });
  }

  function dragStage(event: PointerEvent<HTMLElement>, id: string) {
    const start = geometry.boxes.get(id);
    const origin = placement.boxes.get(id);
    if (!start || !origin) return;
    const place = placeIn(event.currentTarget, event);
    const grip = camera.pointAt(place);
    let box = start;
    followPointer(event, {
      move(travel) {
        // the wheel may have changed the zoom during the drag
        const { x, y } = camera.pointAt({ x: place.x + travel.x, y: place.y + travel.y });
        const wanted = { x: start.x + x - grip.x, y: start.y + y - grip.y };
        box = { ...box, ...slideStage(geometry.boxes, id, box, wanted) };
        onMoveStage(id, { x: box.x - origin.x, y: box.y - origin.y });
      },
    });
  }

  /** Moves the diagram to the element that gets the keyboard focus. */
  function follow({ target, currentTarget }: FocusEvent<HTMLElement>) {
    if (!target.matches(':focus-visible')) return;
    const { left, top, width, height } = target.getBoundingClientRect();
    const middle = { clientX: left + width / 2, clientY: top + height / 2 };
    camera.reveal(camera.pointAt(placeIn(currentTarget, middle)));
  }

  return (
    <Box
      ref={watch}
      onPointerDown={press}
      onFocus={follow}
      onClick={() => selected && act.clear()}
      style={{ backgroundPosition: `${pan.x}px ${pan.y}px` }}
      sx={{
        position: 'absolute',
        inset: 0,
        // with `hidden`, the browser would scroll to the focused element
        overflow: 'clip',
        touchAction: 'none',
        userSelect: 'none',
        cursor: isHeld ? 'grabbing' : 'grab',
        backgroundColor: CANVAS_GROUND,
        backgroundImage: 'radial-gradient(rgb(0 0 0 / 0.08) 1px, transparent 1px)',
        backgroundSize: '20px 20px',
      }}
    >
      <Box
        data-far={zoom < FAR || undefined}
        style={{
          ...geometry.canvas,
          transform: `translate(${pan.x}px, ${pan.y}px) scale(${zoom})`,
          transition: isHeld ? 'none' : 'transform 80ms ease-out',
          ['--zoom' as string]: zoom,
        }}
        sx={{ position: 'absolute', transformOrigin: '0 0' }}
      >
        {children}
      </Box>
    </Box>
  );
}

function placeIn(element: Element, { clientX, clientY }: { clientX: number; clientY: number }): Point {
  const { left, top } = element.getBoundingClientRect();
  return { x: clientX - left, y: clientY - top };
}
