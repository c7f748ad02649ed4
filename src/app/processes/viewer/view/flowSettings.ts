import type { Point } from '../../drawing/placement';
import type { Depth } from '../../source/useFormChain';

/** What people have arranged stays so while they work on a form, however often they open its process. */
export interface FlowSettings {
  /** How far each stage was dragged from its place. */
  moved: ReadonlyMap<string, Point>;
  depth: { formId: string; depth: Depth } | null;
  /** A selected stage shows all that leads to it and from it, not only the nearest. */
  isWholePath: boolean;
  isFullScreen: boolean;
  isFolded: boolean;
  isHintRead: boolean;
}

export const FIRST_SETTINGS: FlowSettings = {
  moved: new Map(),
  depth: null,
  isWholePath: false,
  isFullScreen: false,
  isFolded: false,
  isHintRead: false,
};

export type ChangeSettings = (change: Partial<FlowSettings>) => void;
