/*
 * Draws the clickable label of a connection and the tooltip that explains it. Position, state and
 * texts come in as props, and colours, symbol and layer are derived from the connection itself. A
 * click selects the connection through `act`, or clears the selection if it was already selected.
 * The label is a real button, so it also serves keyboard users, for whom the line itself can't be
 * focused.
 */
import { Box, type SxProps, type Theme, Tooltip } from '@mui/material';
import { type MouseEvent, memo } from 'react';
import type { FlowConnection } from '../../../../form/records/processRecords';
import { phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { isConnectionInactive } from '../../drawing/connectionColours';
import { formatReturnConnectionNumber, getConnectionLabel } from '../../drawing/flowLabels';
import { formatStageName } from '../view/stageTexts';
import type { FlowActions } from '../view/useFlowDiagram';
import {
  getConnectionKindStyle,
  getConnectionLabelColours,
  getZoomedOutConnectionLabel,
} from './connectionLabelStyles';
import { CANVAS_GROUND } from './FlowViewport';
import { getConnectionHoverHandlers } from './getConnectionHoverHandlers';

interface ConnectionLabelProps {
  connection: FlowConnection;
  x: number;
  y: number;
  /** Largest width in pixels. */
  maxWidth: number;
  /**
   * Lane 0 is valid, so test for `undefined` and not for a falsy value.
   */
  lane: number | undefined;
  isBranch: boolean;
  isSmall: boolean;
  isSelected: boolean;
  isHovered: boolean;
  isHighlighted: boolean;
  isDimmed: boolean;
  words: PortalWords;
  /**
   * Compared by identity like the other props: a new object on each render would make `memo`
   * useless.
   */
  act: FlowActions;
}

/** Label on the line of a connection. A click selects the connection. */
export const ConnectionLabel = memo(function ConnectionLabel(props: ConnectionLabelProps) {
  const {
    connection,
    x,
    y,
    maxWidth: room,
    lane,
    isBranch,
    isSmall,
    isSelected,
    isHovered,
    isHighlighted,
  } = props;
  const { isDimmed, words, act } = props;
  const { id } = connection;
  const { bg, color, border } = getConnectionLabelColours(connection, lane, isSelected);
  const { layer, sign } = getConnectionKindStyle(connection);

  // paler, but not transparent, as the line would show through
  const shade = (colour: string) => (isDimmed ? `color-mix(in srgb, ${colour} 55%, white)` : colour);

  // Keeps the click from handlers on the elements around the label, which would otherwise run
  // after the selection has changed.
  function toggle(event: MouseEvent) {
    event.stopPropagation();
    if (isSelected) act.clear();
    else act.select({ kind: 'connection', id });
  }

  // `data-plain` is `undefined` rather than `false`, because React writes `false` into data
  // attributes and the selector `[data-plain]` would match it. A selected or highlighted label
  // sets no border colour of its own, so the one in `LABEL` shows. Selected labels lie above
  // hovered ones, and both get fixed levels in place of the layer of their kind. On touch screens
  // the tooltip opens at once and stays for five seconds.
  return (
    <Tooltip
      describeChild
      title={<ConnectionTooltipText {...{ connection, lane, isBranch, words }} />}
      arrow
      enterTouchDelay={0}
      leaveTouchDelay={5000}
      slotProps={{ tooltip: { sx: { maxWidth: 360, p: 1.5, fontSize: '0.8rem' } } }}
    >
      <Box
        component="button"
        type="button"
        id={`edge-label-${id}`}
        data-edge-id={id}
        data-no-drag
        data-plain={!sign && !isSelected && !isHovered ? true : undefined}
        aria-label={`${getConnectionLabel(connection, words, lane)}: ${formatStageName(connection, 'origem')} → ${formatStageName(connection, 'destino')}`}
        aria-pressed={isSelected}
        onClick={toggle}
        {...getConnectionHoverHandlers(id, act)}
        style={{
          left: x,
          top: y,
          maxWidth: room,
          zIndex: isSelected ? 30 : isHovered ? 28 : layer,
          backgroundColor: bg,
          color: shade(color),
          borderColor: isSelected || isHighlighted ? undefined : shade(border),
          borderStyle: isConnectionInactive(connection) ? 'dashed' : 'solid',
        }}
        sx={LABEL}
      >
        {getZoomedOutConnectionLabel(connection, words, lane, isSmall)}
      </Box>
    </Tooltip>
  );
});

/**
 * The label is centred on its position by the translation, which the hover rule has to repeat, as
 * a new `transform` replaces the old one. The shadow is a ring in the colour of the ground that
 * leaves a gap between line and label. Sizes divided by `--zoom` grow as the drawing shrinks: at
 * zoom 0.5 the font is 22px and the focus outline 6px, while at 0.25 the font would be 44px and is
 * capped at 40px.
 */
const LABEL: SxProps<Theme> = {
  position: 'absolute',
  transform: 'translate(-50%, -50%)',
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
  px: '9px',
  border: '1.5px solid',
  borderColor: 'primary.main',
  borderRadius: '12px',
  font: '600 11px/20px "Inter Variable", sans-serif',
  cursor: 'pointer',
  boxShadow: `0 0 0 5px ${CANVAS_GROUND}`,
  '&:hover': { transform: 'translate(-50%, -50%) scale(1.08)' },
  '&:focus-visible': {
    outline: 'calc(3px / var(--zoom)) solid',
    outlineColor: 'primary.main',
    outlineOffset: 'calc(3px / var(--zoom))',
  },
  // when zoomed out, symbols are as large as possible, and labels without a symbol are hidden
  '[data-far] &': {
    fontSize: 'clamp(11px, calc(11px / var(--zoom)), 40px)',
    lineHeight: 1.4,
    '&[data-plain]': { display: 'none' },
  },
};

type ConnectionTooltipTextProps = Pick<ConnectionLabelProps, 'connection' | 'lane' | 'isBranch' | 'words'>;

function ConnectionTooltipText({ connection, lane, isBranch, words }: ConnectionTooltipTextProps) {
  // For a return, a `condicao` of `null` or without a description still shows the default reason,
  // and only `undefined` hides the paragraph. For other connections, `null` hides it as well.
  const { retornar_tarefa_anterior: isReturn, condicao, anexar_pdf_origem } = connection;
  const { title, branchTitle } = getConnectionKindStyle(connection);
  // Added only to the plain title: a branch shows its own title without the number.
  const tag = isReturn && lane !== undefined ? ` [${formatReturnConnectionNumber(lane)}]` : '';
  return (
    <>
      <strong>{isBranch ? branchTitle : title + tag}</strong>
      <br />
      Origem: {formatStageName(connection, 'origem')}
      <br />
      Destino: {formatStageName(connection, 'destino')}
      {isReturn && condicao !== undefined && (
        <p>
          Motivo do retorno: <b>{condicao?.descricao || 'Retorno condicional para etapa anterior'}</b>
        </p>
      )}
      {!isReturn && condicao && (
        <p>
          Condição completa: <b>{condicao.descricao}</b>
          {condicao.operador_rotulo && (
            <>
              <br />
              Operador: {condicao.operador_rotulo}
            </>
          )}
        </p>
      )}
      {anexar_pdf_origem && <p>📎 Anexar PDF {phrase('da', words.execution)} de origem</p>}
      <div>Clique para ver detalhes no painel lateral</div>
    </>
  );
}
