/*
 * Decides what fills the dialog below its header: a loader, a load error, a choice of process,
 * nothing at all, or the diagram with its overlays and details panel. The states are checked in a
 * fixed order and the first match wins, so a source that is still loading hides its failure. No
 * state is kept here: `source` and `view` come in from the dialog, and what the user does goes
 * back up through `change`, `openList` and `chooseProcess`.
 */
import { Box } from '@mui/material';
import { ignoreSecondClick } from '../../core/presses/secondClicks';
import { CenteredLoader } from '../../core/widgets/loading/CenteredLoader';
import type { FlowSource } from '../source/useLoadFlowGraph';
import { FlowDiagram } from './canvas/FlowDiagram';
import { FlowViewport } from './canvas/FlowViewport';
import { DetailsPanel } from './details/DetailsPanel';
import { FlowErrorBoundary } from './panels/FlowErrorBoundary';
import { FlowLoadError } from './panels/FlowLoadError';
import { FlowNavigationHint } from './panels/FlowNavigationHint';
import { IssuesPanel } from './panels/IssuesPanel';
import { PathHighlightBar } from './panels/PathHighlightBar';
import { ProcessPicker } from './panels/ProcessPicker';
import type { ChangeSettings, FlowSettings } from './view/flowSettings';
import type { FlowView } from './view/useFlowDiagram';

interface FlowDiagramWithDetailsProps {
  source: FlowSource;
  view: FlowView;
  hasFlow: boolean;
  settings: FlowSettings;
  change: ChangeSettings;
  isPhone: boolean;
  isListOpen: boolean;
  openList: (isOpen: boolean) => void;
  /**
   * `null` drops the current choice, as the error screen does to let the user pick another
   * process.
   */
  chooseProcess: (id: string | null) => void;
}

/**
 * Moving a stage copies `settings.moved` into a new Map, as a Map changed in place would keep its
 * identity and look unchanged to React. Restoring after a rendering error empties that Map, so all
 * stages lose their offsets. The overlay box spans the diagram but ignores the pointer, and only
 * its direct children accept it again; without this, dragging between the panels wouldn't reach
 * the diagram.
 */
export function FlowDiagramWithDetails(props: FlowDiagramWithDetailsProps) {
  const { source, view, hasFlow, settings, change, isPhone, isListOpen, openList, chooseProcess } = props;
  if (source.isLoading) return <CenteredLoader message="Carregando processo automatizado..." />;
  if (source.failure) return <FlowLoadError source={source} onChooseOther={() => chooseProcess(null)} />;
  if (source.mustChooseProcess)
    return <ProcessPicker source={source} words={view.words} onChoose={chooseProcess} />;
  if (!hasFlow) return null;
  return (
    <Box
      onClickCapture={ignoreSecondClick}
      sx={{ position: 'relative', display: 'flex', flex: 1, minHeight: 240 }}
    >
      {/* on a phone, the details panel covers the diagram */}
      <Box inert={isPhone && view.selected !== null} sx={{ position: 'relative', flex: 1, minWidth: 0 }}>
        <FlowErrorBoundary onRestore={() => change({ moved: new Map() })}>
          <FlowViewport
            view={view}
            onMoveStage={(id, offset) => change({ moved: new Map(settings.moved).set(id, offset) })}
          >
            <FlowDiagram view={view} />
          </FlowViewport>
        </FlowErrorBoundary>
        <Box
          sx={{
            position: 'absolute',
            inset: '12px',
            zIndex: 1,
            containerType: 'size',
            display: 'flex',
            flexWrap: 'wrap',
            alignItems: 'flex-start',
            alignContent: 'flex-start',
            gap: 1,
            pointerEvents: 'none',
            '& > *': { pointerEvents: 'auto' },
          }}
        >
          <IssuesPanel view={view} isOpen={isListOpen} onOpen={openList} />
          {!isPhone && <PathHighlightBar view={view} isWholePath={settings.isWholePath} change={change} />}
        </Box>
        {!settings.isHintRead && !isListOpen && (
          <FlowNavigationHint onClose={() => change({ isHintRead: true })} />
        )}
      </Box>
      {view.selected && <DetailsPanel {...{ view, settings, change, isPhone }} selected={view.selected} />}
    </Box>
  );
}
