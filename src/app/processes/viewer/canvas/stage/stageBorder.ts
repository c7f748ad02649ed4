/** Border of a stage's card, which shows problems and how the stage relates to the selection. */
import type { Palette } from '@mui/material';
import type { FlowStage } from '../../../../../form/records/processRecords';
import { returnColours } from '../../../drawing/connectionColours';
import type { StageMark } from '../../view/flowIssues';
import type { FlowView } from '../../view/useFlowView';

/** `touched`: at one end of the selected connection. `aside`: unrelated to the selection. */
export type StageRelation = 'selected' | 'upstream' | 'downstream' | 'touched' | 'aside';

export function stageRelationOf({ selected, focus }: FlowView, id: string): StageRelation | undefined {
  if (selected?.kind === 'connection') {
    const { origem_id, destino_id } = selected.item;
    return id === origem_id || id === destino_id ? 'touched' : 'aside';
  }
  if (selected?.kind !== 'stage' || !focus) return undefined;
  if (id === selected.item.id) return 'selected';
  if (focus.upstream.has(id)) return 'upstream';
  return focus.downstream.has(id) ? 'downstream' : 'aside';
}

interface StageBorder {
  colour: string;
  glow?: string;
}

const ringShadow = (width: number, colour: string) => `0 0 0 ${width}px ${colour}`;

export function stageBorder(
  { is_raiz }: FlowStage,
  mark: StageMark | undefined,
  relation: StageRelation | undefined,
  /** Lane of the selected connection, if it leads to or from the stage. */
  lane: number | undefined,
  { primary, secondary, info, success, divider }: Palette,
): StageBorder {
  const isSelected = relation === 'selected';
  if (mark === 'error') {
    const glow = isSelected
      ? ringShadow(4, 'rgb(220 38 38 / 0.45)')
      : ringShadow(2.5, 'rgb(220 38 38 / 0.35)');
    return { colour: '#dc2626', glow };
  }
  if (isSelected) return { colour: primary.main, glow: ringShadow(3, 'rgb(13 84 79 / 0.3)') };
  if (relation === 'touched') {
    if (lane === undefined) return { colour: secondary.main, glow: ringShadow(3, 'rgb(156 39 176 / 0.35)') };
    const { stroke, glow } = returnColours(lane);
    return { colour: stroke, glow: ringShadow(3, glow) };
  }
  if (relation === 'upstream') return { colour: info.main };
  if (relation === 'downstream') return { colour: success.main };
  if (mark === 'warning') return { colour: '#d97706', glow: ringShadow(2, 'rgb(217 119 6 / 0.22)') };
  return { colour: is_raiz ? primary.light : divider };
}
