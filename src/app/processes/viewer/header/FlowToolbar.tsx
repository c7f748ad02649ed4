/*
 * Renders the controls of the diagram: change of process, depth, zoom, fit, centring, layout
 * reset, refresh and full screen. Controls reach three different owners: the camera moves the
 * visible part at once, `change` stores settings such as depth and moved stages, and `source`
 * reloads the data. The toolbar itself keeps no state, so what it shows follows from its props,
 * apart from the zoom, which is read directly from the camera.
 */
import CenterFocusStrongIcon from '@mui/icons-material/CenterFocusStrong';
import FitScreenIcon from '@mui/icons-material/FitScreen';
import FullscreenIcon from '@mui/icons-material/Fullscreen';
import FullscreenExitIcon from '@mui/icons-material/FullscreenExit';
import RefreshIcon from '@mui/icons-material/Refresh';
import RestoreIcon from '@mui/icons-material/Restore';
import SwapHorizIcon from '@mui/icons-material/SwapHoriz';
import ZoomInIcon from '@mui/icons-material/ZoomIn';
import ZoomOutIcon from '@mui/icons-material/ZoomOut';
import { Box, Button, CircularProgress, Divider, MenuItem, TextField, Tooltip } from '@mui/material';
import { useSyncExternalStore } from 'react';
import { phrase } from '../../../../text/words/agreement';
import { ActionButton } from '../../../core/widgets/ActionButton';
import { useRestoreFocusAfterWork } from '../../../core/widgets/focus/restoreFocus';
import type { FlowSource } from '../../source/useLoadFlowGraph';
import type { FlowCamera } from '../camera/flowCamera';
import type { ChangeSettings, FlowSettings } from '../view/flowSettings';
import { findStagesWithSelectedForm } from '../view/selection';
import type { FlowView } from '../view/useFlowDiagram';

export interface FlowToolbarProps {
  source: FlowSource;
  view: FlowView;
  settings: FlowSettings;
  change: ChangeSettings;
  /**
   * Stored together with a selected depth, which ties the choice to this form.
   */
  formId: string;
  isPhone: boolean;
  /** Returns to the list of processes; undefined if only one process uses the form. */
  onChangeProcess?: () => void;
}

/**
 * The depth list counts down from the deepest level: with `deepestLevel` 3 it offers the whole
 * process, then 3, 2 and 1. Numbers are converted before they are stored, while 'complete' stays a
 * string. The list is left out for a source that is itself a process, and until a graph is loaded.
 */
export function FlowToolbar(props: FlowToolbarProps) {
  const { source, view, settings, change, formId, isPhone, onChangeProcess } = props;
  const { graph, camera } = view;
  const { isFullScreen } = settings;
  // The refresh button is disabled during a fetch, and a disabled button can't keep the keyboard
  // focus in every browser, so the hook is told when the fetch starts and ends.
  useRestoreFocusAfterWork(source.isFetching);
  // The number on the reset button covers only moved stages that are in the current graph, but a
  // click replaces the whole map, including entries for stages that aren't shown now. Controls
  // don't shrink; the toolbar scrolls sideways instead if they don't fit.
  return (
    <Box
      role="toolbar"
      aria-label="Controles do fluxograma"
      sx={{ display: 'flex', alignItems: 'center', gap: 0.5, overflowX: 'auto', '& > *': { flexShrink: 0 } }}
    >
      {onChangeProcess && (
        <Tooltip
          describeChild
          title={`Voltar à lista de processos vinculados a ${phrase('esta', view.words.form)}`}
        >
          <Button
            id="btn-trocar-processo-contextual"
            size="small"
            startIcon={<SwapHorizIcon />}
            onClick={onChangeProcess}
          >
            Trocar processo ({source.processes.length})
          </Button>
        </Tooltip>
      )}
      {source.graph && !source.isProcess && (
        <>
          <TextField
            select
            size="small"
            value={source.depth}
            onChange={({ target: { value } }) =>
              change({ depth: { formId, depth: value === 'complete' ? value : Number(value) } })
            }
            slotProps={{ htmlInput: { 'aria-label': 'Profundidade do processo' } }}
            sx={{ width: 200 }}
          >
            <MenuItem value="complete">Processo completo</MenuItem>
            {Array.from({ length: source.deepestLevel }, (_, index) => source.deepestLevel - index).map(
              (levels) => (
                <MenuItem key={levels} value={levels}>
                  {levels === 1 ? '1 nível' : `${levels} níveis`}
                </MenuItem>
              ),
            )}
          </TextField>
          <Divider orientation="vertical" flexItem />
        </>
      )}
      <ZoomControls camera={camera} />
      <ActionButton
        label="Ajustar à tela"
        tooltip="Ajustar à tela (enquadrar fluxograma)"
        onClick={() => camera.fitDrawingToWindow()}
      >
        <FitScreenIcon />
      </ActionButton>
      <CentreOnFormButton view={view} />
      <Divider orientation="vertical" flexItem />
      <RestoreLayoutButton
        count={graph.nos.filter(({ id }) => settings.moved.has(id)).length}
        isPhone={isPhone}
        onClick={() => change({ moved: new Map() })}
      />
      <ActionButton label="Atualizar dados" disabled={source.isFetching} onClick={source.refresh}>
        {source.isFetching ? <CircularProgress size={20} color="inherit" /> : <RefreshIcon />}
      </ActionButton>
      {!isPhone && (
        <ActionButton
          label={isFullScreen ? 'Janela normal' : 'Tela cheia'}
          onClick={() => change({ isFullScreen: !isFullScreen })}
        >
          {isFullScreen ? <FullscreenExitIcon /> : <FullscreenIcon />}
        </ActionButton>
      )}
    </Box>
  );
}

/**
 * Change of zoom for one click; the sign selects the direction.
 */
const ZOOM_STEP = 0.15;

/** A separate component, so that nothing else rerenders when the zoom changes. */
function ZoomControls({ camera }: { camera: FlowCamera }) {
  // Both functions are passed without their object, so they must work without `this`. `getView`
  // must return the same object until the view changes, or React would render again and again. The
  // zoom is a factor: 1.154 is shown as 115%.
  const { zoom } = useSyncExternalStore(camera.subscribe, camera.getView);
  return (
    <>
      <ActionButton label="Aproximar" tooltip="Aproximar (+)" onClick={() => camera.zoomBy(ZOOM_STEP)}>
        <ZoomInIcon />
      </ActionButton>
      <Box
        sx={{ minWidth: 44, textAlign: 'center', fontSize: '0.875rem', fontVariantNumeric: 'tabular-nums' }}
      >
        {Math.round(zoom * 100)}%
      </Box>
      <ActionButton label="Afastar" tooltip="Afastar (-)" onClick={() => camera.zoomBy(-ZOOM_STEP)}>
        <ZoomOutIcon />
      </ActionButton>
    </>
  );
}

/**
 * Selects a stage that uses the selected form. If there are several, the last stage is preferred
 * as long as it is one of them: with stages A and C, a `lastStageId` of C selects C, while B or no
 * value selects A.
 */
function CentreOnFormButton({ view: { graph, words, lastStageId, act } }: { view: FlowView }) {
  const stages = findStagesWithSelectedForm(graph);
  const [first] = stages;
  // Without such a stage there is nothing to centre on, so the button is left out.
  if (!first) return null;
  // An empty code is passed on by `&&` and adds nothing to the tooltip, not even brackets.
  const code = first.codigo && ` (${first.codigo})`;
  const stage = stages.find(({ id }) => id === lastStageId) ?? first;
  return (
    <ActionButton
      label="Centralizar no formulário"
      tooltip={`Centralizar ${phrase('na', words.form)}${code}`}
      onClick={() => act.select({ kind: 'stage', id: stage.id })}
    >
      <CenterFocusStrongIcon />
    </ActionButton>
  );
}

function RestoreLayoutButton({
  count,
  isPhone,
  onClick,
}: {
  /**
   * Number of moved stages in the current graph; zero disables the button.
   */
  count: number;
  isPhone: boolean;
  onClick: () => void;
}) {
  // A phone has little room, so the button appears there only if it can do something. Elsewhere it
  // stays visible but disabled, which keeps the controls after it in place.
  if (isPhone && count === 0) return null;
  // A disabled button fires no pointer events, so the tooltip is attached to the span around it.
  return (
    <Tooltip describeChild title="Restaurar posições automáticas originais do processo">
      <span>
        <Button
          id="btn-restaurar-organizacao"
          size="small"
          color="warning"
          variant={count > 0 ? 'contained' : 'text'}
          disabled={count === 0}
          startIcon={<RestoreIcon />}
          onClick={onClick}
        >
          Restaurar organização{count > 0 && ` (${count})`}
        </Button>
      </span>
    </Tooltip>
  );
}
