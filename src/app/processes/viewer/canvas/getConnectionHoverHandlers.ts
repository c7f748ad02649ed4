import type { PointerEvent } from 'react';
import type { FlowActions } from '../view/useFlowDiagram';

/** Highlights the connection under the mouse, in the diagram and in lists. Ignores touch. */
export const getConnectionHoverHandlers = (connectionId: string, act: FlowActions) => ({
  onPointerEnter: ({ pointerType }: PointerEvent) => pointerType === 'mouse' && act.hover(connectionId),
  onPointerLeave: () => act.hover(null),
});
