import { Box, CircularProgress, type SxProps } from '@mui/material';
import { type ReactNode, type TouchEvent, useRef, useState } from 'react';
import { isAtTop, isPull, isPullable, pullDistance, type TouchPoint } from './pullGesture';

interface PullToRefreshProps {
  /** Tells by itself how it went. */
  onRefresh: () => unknown;
  /** Dragging has another meaning now. */
  disabled?: boolean;
  children: ReactNode;
  sx?: SxProps;
}

/** A list that is renewed by dragging it down from its top. */
export function PullToRefresh({ onRefresh, disabled = false, children, sx }: PullToRefreshProps) {
  const start = useRef<TouchPoint | null>(null);
  const [distance, setDistance] = useState(0);
  const [isRefreshing, setIsRefreshing] = useState(false);

  function forget() {
    start.current = null;
    setDistance(0);
  }

  function begin({ touches, target }: TouchEvent) {
    const finger = touches[0];
    const isMeant = !disabled && touches.length === 1 && isPullable(target) && isAtTop(target);
    start.current = finger && isMeant ? pointOf(finger) : null;
  }

  function follow({ touches }: TouchEvent) {
    const finger = touches[0];
    if (!start.current || isRefreshing || touches.length !== 1 || !finger) return;
    const pulled = pullDistance(start.current, pointOf(finger));
    if (pulled === null) forget();
    else setDistance(pulled);
  }

  async function release({ changedTouches }: TouchEvent) {
    const from = start.current;
    const finger = changedTouches[0];
    forget();
    if (!from || !finger || isRefreshing || !isPull(from, pointOf(finger))) return;
    setIsRefreshing(true);
    await Promise.allSettled([onRefresh()]);
    setIsRefreshing(false);
  }

  return (
    <Box sx={sx} onTouchStart={begin} onTouchMove={follow} onTouchEnd={release} onTouchCancel={forget}>
      {(isRefreshing || distance > 16) && (
        <Box role="status" aria-label="Atualizando" sx={{ display: 'grid', placeItems: 'center', pb: 1 }}>
          <CircularProgress size={24} aria-hidden />
        </Box>
      )}
      {children}
    </Box>
  );
}

const pointOf = ({ clientX: x, clientY: y }: { clientX: number; clientY: number }): TouchPoint => ({ x, y });
