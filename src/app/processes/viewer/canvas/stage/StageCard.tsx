/*
 * Draws one stage as a card at its computed position and lets a click select it or clear the
 * selection. The caller passes in what belongs to the stage, and the border colour is worked out
 * from its mark, its relation to the selection and the lane of a selected return. One style object
 * covers both looks of the card: it switches to the name alone when an ancestor has `data-far`.
 * The memo's own comparison spares the other cards from rendering while one is dragged.
 */
import { Box, type SxProps, type Theme, Tooltip, useTheme } from '@mui/material';
import { type MouseEvent, memo } from 'react';
import type { FlowAlert, FlowStage, FlowTargetAction } from '../../../../../form/records/processRecords';
import { inflect, phrase } from '../../../../../text/words/agreement';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import type { FlowGeometry } from '../../../drawing/geometry';
import type { Box as Place } from '../../../drawing/placement';
import type { StageMark } from '../../view/flowIssues';
import type { Selected } from '../../view/selection';
import type { FlowActions } from '../../view/useFlowDiagram';
import { MultilineTooltip } from './MultilineTooltip';
import { ReturnConnectionButtons } from './ReturnConnectionButtons';
import { StageFooter } from './StageFooter';
import { StageTargetActions } from './StageTargetActions';
import { getStageBorder, type StageRelation } from './stageBorder';

interface StageCardProps {
  stage: FlowStage;
  place: Place;
  geometry: FlowGeometry;
  mark: StageMark | undefined;
  /**
   * Compared by identity, like the other props except `place` and `geometry`, so the caller must
   * keep the same array for as long as the alerts are the same.
   */
  alerts: readonly FlowAlert[] | undefined;
  targetActions: readonly FlowTargetAction[] | undefined;
  /**
   * `selected` marks this card as the one in focus; `aside` fades its content, unless the stage
   * has an error.
   */
  relation: StageRelation | undefined;
  selected: Selected | null;
  words: PortalWords;
  act: FlowActions;
}

export const StageCard = memo(function StageCard(props: StageCardProps) {
  // The default for `alerts` lets a marked stage without alerts render: its tooltip text is then
  // empty, and the tooltip doesn't open.
  const { stage, place, geometry, mark, alerts = [], targetActions, relation, selected, words, act } = props;
  const { id, nome, ativo } = stage;
  const { palette } = useTheme();
  // Undefined unless the selection is a connection that has a lane, so a selected stage or an
  // ordinary connection gives the border no lane.
  const lane = selected?.kind === 'connection' ? geometry.returnLaneOf.get(selected.item.id) : undefined;
  const { colour, glow } = getStageBorder(stage, mark, relation, lane, palette);
  const isSelected = relation === 'selected';

  // Also serves the keyboard: the name button has no handler of its own, so the click that Enter
  // or Space triggers on it bubbles up to the card.
  function toggle(event: MouseEvent) {
    // The viewport clears an existing selection on any click that reaches it, which would undo the
    // choice made here.
    event.stopPropagation();
    if (isSelected) act.clear();
    else act.select({ kind: 'stage', id });
  }

  // `data-node-id` is how the viewport finds the card to drag. `data-aside` must be `undefined`
  // when it doesn't apply, as the style only checks that the attribute exists and would also match
  // the value "false".
  return (
    <Box
      id={`graph-node-${id}`}
      data-node-id={id}
      data-no-drag
      data-aside={relation === 'aside' && mark !== 'error' ? true : undefined}
      onClick={toggle}
      style={{
        left: place.x,
        top: place.y,
        width: place.width,
        minHeight: place.height,
        borderColor: colour,
        boxShadow: glow,
      }}
      sx={CARD}
    >
      {isSelected && <span className="focus">Em Foco</span>}
      <div className="chips details">
        {stage.codigo && <span className={stage.is_raiz ? 'chip strong' : 'chip'}>{stage.codigo}</span>}
        {stage.is_selecionado && <span className="chip strong">{words.Form} atual</span>}
        {stage.is_raiz && <span className="chip">Início</span>}
        {mark && (
          <MultilineTooltip lines={alerts.map(({ mensagem }) => mensagem)}>
            <span className={`chip ${mark}`}>{describeStageMark(mark, ativo)}</span>
          </MultilineTooltip>
        )}
        {stage.formulario_reuso > 1 && (
          <Tooltip
            describeChild
            title={`${phrase('Esta', words.form)} é ${inflect('usada', words.form)} em ${stage.formulario_reuso} etapas`}
          >
            <span className="chip">Reuso</span>
          </Tooltip>
        )}
        {stage.exige_revisao_superior && <span className="chip">{words.Review}</span>}
      </div>
      <button type="button" className="name" aria-pressed={isSelected} title={nome}>
        {nome}
      </button>
      <ReturnConnectionButtons id={id} geometry={geometry} selected={selected} act={act} />
      {targetActions && <StageTargetActions {...{ targetActions, selected, words, act }} />}
      <StageFooter stage={stage} words={words} />
    </Box>
  );
}, arePropsEqual);

/** Compares positions and lanes by value, as dragging one card creates new objects for all cards. */
function arePropsEqual(before: StageCardProps, after: StageCardProps): boolean {
  // The remaining props are compared by identity, so `act` and `words` must be stable objects, and
  // a new `selected` renders all cards. Of `geometry` only the lanes are compared: if the card is
  // to follow another part that can change without them, that part must be added here.
  const { place, geometry, ...others } = before;
  const { returnLaneOf } = geometry;
  // If card A is dragged from x 100 to 120, A renders, while B gets a new `place` with equal
  // numbers and is skipped. The sizes are compared as well because the loop only visits the
  // earlier lanes: going from one lane to two with the first unchanged would otherwise pass as
  // equal.
  return (
    Object.entries(others).every(([name, value]) => after[name as keyof StageCardProps] === value) &&
    place.x === after.place.x &&
    place.y === after.place.y &&
    place.height === after.place.height &&
    returnLaneOf.size === after.geometry.returnLaneOf.size &&
    [...returnLaneOf].every(([id, lane]) => after.geometry.returnLaneOf.get(id) === lane)
  );
}

/**
 * A warning is named as such even if the stage is inactive; `isActive` only matters for the other
 * marks.
 */
function describeStageMark(mark: StageMark, isActive: boolean): string {
  if (mark === 'warning') return 'Aviso';
  return isActive ? 'Inconsistência' : 'Inativo';
}

/** The row heights must match `estimateStageHeights`, as the layout is computed before the cards are rendered. */
const CARD: SxProps<Theme> = {
  position: 'absolute',
  display: 'flex',
  flexDirection: 'column',
  gap: '6px',
  p: '9px 11px 7px',
  border: '2px solid',
  borderRadius: '12px',
  bgcolor: 'background.paper',
  boxShadow: '0 2px 6px rgb(15 23 42 / 0.12)',
  cursor: 'pointer',
  // fades only the content, as lines would show through a transparent card
  '&[data-aside]:not(:hover) > *': { opacity: 0.6, filter: 'grayscale(0.25)' },
  '& .focus': {
    position: 'absolute',
    top: -11,
    right: 12,
    px: '8px',
    borderRadius: '9px',
    font: '600 11px/18px "Inter Variable", sans-serif',
    color: 'common.white',
    bgcolor: 'primary.main',
  },
  '& .chips': { display: 'flex', flexWrap: 'wrap', gap: '4px', '&:empty': { display: 'none' } },
  '& .actions .chips': { flexWrap: 'nowrap' },
  '& .chip': {
    maxWidth: 150,
    overflow: 'hidden',
    textOverflow: 'ellipsis',
    whiteSpace: 'nowrap',
    px: '6px',
    border: '1px solid #cbd5e1',
    borderRadius: '9px',
    font: '600 10.5px/16px "Inter Variable", sans-serif',
    color: '#334155',
    bgcolor: '#f1f5f9',
    '&.strong': { color: 'common.white', bgcolor: 'primary.main', borderColor: 'primary.main' },
    '&.error': { color: '#991b1b', bgcolor: '#fef2f2', borderColor: '#dc2626' },
    '&.warning': { color: '#7c2d12', bgcolor: '#fffbeb', borderColor: '#d97706' },
  },
  '& button': { p: 0, border: 0, bgcolor: 'transparent', color: 'inherit', cursor: 'pointer' },
  '& button.chip': { px: '6px', border: '1px solid', bgcolor: '#f1f5f9' },
  '& .name': {
    overflow: 'hidden',
    display: '-webkit-box',
    WebkitBoxOrient: 'vertical',
    WebkitLineClamp: 2,
    font: '700 14px/18px "Inter Variable", sans-serif',
    textAlign: 'left',
    overflowWrap: 'anywhere',
  },
  // focus ring around the whole card, equally wide at any zoom
  '&:has(.name:focus-visible)': {
    outline: 'calc(3px / var(--zoom)) solid',
    outlineColor: 'primary.main',
    outlineOffset: 'calc(3px / var(--zoom))',
  },
  '& .name:focus-visible': { outline: 'none', boxShadow: 'none' },
  // when zoomed out, only the name is visible, as large as possible
  '[data-far] &': {
    justifyContent: 'center',
    borderWidth: 5,
    '& .details, & .focus': { display: 'none' },
    '& .name': {
      fontSize: 'clamp(14px, calc(11px / var(--zoom)), 34px)',
      lineHeight: 1.1,
      textAlign: 'center',
    },
  },
};
