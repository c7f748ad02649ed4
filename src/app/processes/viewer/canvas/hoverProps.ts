import type { PointerEvent } from 'react';
import type { FlowActions } from '../view/useFlowView';

/** Shows on the canvas and in the lists which connection the mouse is on; fingers only pass over it. */
export const hoverProps = (connectionId: string, act: FlowActions) => ({
  onPointerEnter: ({ pointerType }: PointerEvent) => pointerType === 'mouse' && act.hover(connectionId),
  onPointerLeave: () => act.hover(null),
});
