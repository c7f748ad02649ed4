import type { Point } from '../../drawing/placement';
import type { Depth } from '../../source/useLoadConnectedForms';

/** Settings of the process viewer, kept while the user edits a form, even if the viewer is closed. */
export interface FlowSettings {
  /** How far the user has dragged each stage, by stage id. */
  moved: ReadonlyMap<string, Point>;
  depth: { formId: string; depth: Depth } | null;
  /** Whether a selected stage highlights its whole path, not only the stages next to it. */
  isWholePath: boolean;
  isFullScreen: boolean;
  isCollapsed: boolean;
  isHintRead: boolean;
}

export const DEFAULT_SETTINGS: FlowSettings = {
  moved: new Map(),
  depth: null,
  isWholePath: false,
  isFullScreen: false,
  isCollapsed: false,
  isHintRead: false,
};

export type ChangeSettings = (change: Partial<FlowSettings>) => void;
