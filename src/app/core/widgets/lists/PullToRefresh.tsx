/*
 * Follows one finger from touch start to touch end and calls `onRefresh` if the pull was long
 * enough. The starting point lives in a ref that all the touch handlers share, and null there
 * means that no pull is under way. The distance in state only decides when the spinner appears;
 * the release measures again from the two end points.
 */
import { Box, CircularProgress } from '@mui/material';
import { type ReactNode, type TouchEvent, useRef, useState } from 'react';
import {
  canPullToRefreshFrom,
  isPullLongEnough,
  isScrolledToTop,
  pullDistance,
  type TouchPoint,
} from './pullGesture';

interface PullToRefreshProps {
  /** Reloads the list. Must show its errors itself. */
  onRefresh: () => unknown;
  /** Set this while dragging does something else. */
  disabled?: boolean;
  children: ReactNode;
  sx?: { minHeight: string | { xs: string; md: string } };
}

/** A list that reloads when the user drags it down from its top. */
export function PullToRefresh({ onRefresh, disabled = false, children, sx }: PullToRefreshProps) {
  const start = useRef<TouchPoint | null>(null);
  const [distance, setDistance] = useState(0);
  const [isRefreshing, setIsRefreshing] = useState(false);

  // Also runs when the browser cancels the touch, which therefore never reloads the list.
  function reset() {
    start.current = null;
    setDistance(0);
  }

  function begin({ touches, target }: TouchEvent) {
    const finger = touches[0];
    // A second finger, or a start below the top of the scrolled content, clears the starting
    // point, so the rest of that touch is ignored.
    const isMeant =
      !disabled && touches.length === 1 && canPullToRefreshFrom(target) && isScrolledToTop(target);
    start.current = finger && isMeant ? toTouchPoint(finger) : null;
  }

  function follow({ touches }: TouchEvent) {
    const finger = touches[0];
    if (!start.current || isRefreshing || touches.length !== 1 || !finger) return;
    const pulled = pullDistance(start.current, toTouchPoint(finger));
    // Once the movement no longer counts as a pull, it is given up until the next touch start.
    if (pulled === null) reset();
    else setDistance(pulled);
  }

  async function release({ changedTouches }: TouchEvent) {
    // Must be read before `reset` clears it.
    const from = start.current;
    // At touch end the lifted finger is no longer in `touches`, only in `changedTouches`.
    const finger = changedTouches[0];
    reset();
    if (!from || !finger || isRefreshing || !isPullLongEnough(from, toTouchPoint(finger))) return;
    setIsRefreshing(true);
    // Accepts a plain value as well as a promise, and waits without throwing if the promise is
    // rejected, so the spinner still goes away.
    await Promise.allSettled([onRefresh()]);
    setIsRefreshing(false);
  }

  return (
    <Box
      onTouchStart={begin}
      onTouchMove={follow}
      onTouchEnd={release}
      onTouchCancel={reset}
      sx={{ position: 'relative', ...sx }}
    >
      {(isRefreshing || distance > 16) && (
        <Box role="status" aria-label="Atualizando" sx={SPINNER_STYLE}>
          <CircularProgress size={24} aria-hidden />
        </Box>
      )}
      {children}
    </Box>
  );
}

/** Floats above the list: if it took up space, the list would move under the user's thumb when it disappears. */
const SPINNER_STYLE = {
  position: 'absolute',
  zIndex: 1,
  top: 0,
  left: 'calc(50% - 20px)',
  display: 'flex',
  p: 1,
  borderRadius: '50%',
  bgcolor: 'background.paper',
  boxShadow: 3,
  pointerEvents: 'none',
};

const toTouchPoint = ({ clientX: x, clientY: y }: { clientX: number; clientY: number }): TouchPoint => ({
  x,
  y,
});
