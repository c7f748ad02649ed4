import { Box } from '@mui/material';
import { type FocusEvent, type PointerEvent, type ReactNode, useCallback, useSyncExternalStore } from 'react';
import type { Point } from '../../drawing/placement';
import { getDraggedCardPosition } from '../view/stageDrag';
import type { FlowView } from '../view/useFlowDiagram';
import { trackDrag } from './trackDrag';

const WHEEL_STEP = 0.08;
/** `deltaY` for one step of a mouse wheel; touchpads send many smaller values. */
const WHEEL_NOTCH = 100;
/** Zoom below which only names are readable. */
const NAMES_ONLY_ZOOM = 0.5;
export const CANVAS_GROUND = '#f8fafc';

interface FlowViewportProps {
  view: FlowView;
  onMoveStage: (id: string, offset: Point) => void;
  /** Doesn't render again when the user moves or zooms the diagram. */
  children: ReactNode;
}

/** Visible part of the diagram, which the user moves and zooms by mouse, touch or wheel. */
export function FlowViewport({ view, onMoveStage, children }: FlowViewportProps) {
  const { camera, geometry, placement, selected, act } = view;
  const { zoom, pan, isHeld } = useSyncExternalStore(camera.subscribe, camera.getView);

  const observeElement = useCallback(
    (element: HTMLElement | null) => {
      if (!element) return;
      const observer = new ResizeObserver(() =>
        camera.onWindowResize({ width: element.clientWidth, height: element.clientHeight }),
      );
      observer.observe(element);
      const onWheel = (event: WheelEvent) => {
        // keeps the page from scrolling, which only works in a listener that isn't passive
        event.preventDefault();
        const notches = Math.max(-1, Math.min(1, -event.deltaY / WHEEL_NOTCH));
        camera.zoomBy(notches * WHEEL_STEP, getPointerPositionIn(element, event));
      };
      element.addEventListener('wheel', onWheel, { passive: false });
      return () => {
        observer.disconnect();
        element.removeEventListener('wheel', onWheel);
      };
    },
    [camera],
  );

  function startDrag(event: PointerEvent<HTMLElement>) {
    if (event.button !== 0 || !(event.target instanceof Element)) return;
    const stageId = event.target.closest<HTMLElement>('[data-node-id]')?.dataset.nodeId;
    // touch never drags a card: on a small screen, cards fill nearly everything
    const isFinger = event.pointerType === 'touch';
    if (stageId && !isFinger) dragStage(event, stageId);
    else if (isFinger || !event.target.closest('[data-no-drag]')) dragCanvas(event);
  }

  function dragCanvas(event: PointerEvent<HTMLElement>) {
    const { pointerId } = event;
    const start = getPointerPositionIn(event.currentTarget, event);
    camera.onPointerPress(pointerId, start);
    trackDrag(event, {
      begin: () => selected && act.deselect(),
      move: ({ x, y }) => camera.onPointerMove(pointerId, { x: start.x + x, y: start.y + y }),
      end: () => camera.onPointerRelease(pointerId),
    });
  }

  function dragStage(event: PointerEvent<HTMLElement>, id: string) {
    const start = geometry.boxes.get(id);
    const origin = placement.boxes.get(id);
    if (!start || !origin) return;
    const place = getPointerPositionIn(event.currentTarget, event);
    const grip = camera.toDrawingPoint(place);
    let box = start;
    trackDrag(event, {
      move(travel) {
        // calculated for each move, as the wheel may have changed the zoom since the drag began
        const { x, y } = camera.toDrawingPoint({ x: place.x + travel.x, y: place.y + travel.y });
        const wanted = { x: start.x + x - grip.x, y: start.y + y - grip.y };
        box = { ...box, ...getDraggedCardPosition(geometry.boxes, id, box, wanted) };
        onMoveStage(id, { x: box.x - origin.x, y: box.y - origin.y });
      },
    });
  }

  /** Moves the diagram to the element that gets the keyboard focus. */
  function revealFocused({ target, currentTarget }: FocusEvent<HTMLElement>) {
    if (!target.matches(':focus-visible')) return;
    const { left, top, width, height } = target.getBoundingClientRect();
    const middle = { clientX: left + width / 2, clientY: top + height / 2 };
    camera.revealPoint(camera.toDrawingPoint(getPointerPositionIn(currentTarget, middle)));
  }

  return (
    <Box
      ref={observeElement}
      onPointerDown={startDrag}
      onFocus={revealFocused}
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
        data-far={zoom < NAMES_ONLY_ZOOM || undefined}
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

function getPointerPositionIn(
  element: Element,
  { clientX, clientY }: { clientX: number; clientY: number },
): Point {
  const { left, top } = element.getBoundingClientRect();
  return { x: clientX - left, y: clientY - top };
}
