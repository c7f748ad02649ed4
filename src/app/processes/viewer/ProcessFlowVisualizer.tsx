/*
 * Holds the state of the process dialog and connects loading, depth limit, diagram and header. The
 * outer component keeps the settings, while the inner one keeps what belongs to a single opening:
 * the chosen process and whether the list of problems is open. Data runs from the loaded source
 * through the depth limit into the view, which the header, the stage buttons and the diagram
 * share. Changed settings go back up and start the same path again.
 */
import { type KeyboardEvent, useCallback, useMemo, useState } from 'react';
import { useIsPhoneWidth } from '../../core/layout/useIsPhoneWidth';
import { BaseDialog } from '../../core/widgets/dialogs/BaseDialog';
import { useLoadFlowGraph } from '../source/useLoadFlowGraph';
import { FlowDiagramWithDetails } from './FlowDiagramWithDetails';
import { FlowHeader } from './header/FlowHeader';
import { FormStageButtons } from './header/FormStageButtons';
import { limitGraphDepth } from './view/flowDepth';
import { type ChangeSettings, DEFAULT_SETTINGS, type FlowSettings } from './view/flowSettings';
import { useFlowDiagram } from './view/useFlowDiagram';

export interface ProcessFlowVisualizerProps {
  open: boolean;
  onClose: () => void;
  formId: string;
  formName: string;
  formCode: string;
  /** Ids from the page's address, if valid. */
  processoId: string | null;
  revisaoId: string | null;
}

/** Shows the process in which a form is used, or the chain of forms that are connected by automation. */
export function ProcessFlowVisualizer(props: ProcessFlowVisualizerProps) {
  // Kept above the keyed dialog, so that settings survive when the dialog is mounted anew.
  const [settings, setSettings] = useState(DEFAULT_SETTINGS);
  // Merges into the latest state, so two changes in the same event both take effect. The merge is
  // shallow: a nested value such as `moved` must be passed whole.
  const change = useCallback<ChangeSettings>((changed) => setSettings((all) => ({ ...all, ...changed })), []);
  // used as a key: when the dialog is opened again, everything but the settings is reset
  const [opening, setOpening] = useState(0);
  // Called once the closing transition has ended. Counting earlier would replace the dialog while
  // it is still fading out.
  const countOpening = () => setOpening((count) => count + 1);
  return <FlowDialog key={opening} {...props} {...{ settings, change }} onClosed={countOpening} />;
}

interface FlowDialogProps extends ProcessFlowVisualizerProps {
  settings: FlowSettings;
  change: ChangeSettings;
  onClosed: () => void;
}

function FlowDialog(props: FlowDialogProps) {
  const { open, onClose, onClosed, formId, formName, formCode, processoId, revisaoId, settings, change } =
    props;
  const isPhone = useIsPhoneWidth();
  const [chosenProcessId, chooseProcess] = useState<string | null>(null);
  // A chosen depth counts only for the form it was chosen for: a depth stored for form `a` is
  // passed as `null` when form `b` is shown.
  const source = useLoadFlowGraph({
    open,
    formId,
    processId: processoId,
    revisionId: revisaoId,
    chosenProcessId,
    chosenDepth: settings.depth?.formId === formId ? settings.depth.depth : null,
  });
  const { graph: wholeGraph, depth, isLoading, failure } = source;
  // Stays `null` while loading or after a failure, even if the source still holds a graph. The
  // memo keeps the same object until one of its inputs changes.
  const graph = useMemo(
    () => (wholeGraph && !isLoading && !failure ? limitGraphDepth(wholeGraph, depth) : null),
    [wholeGraph, isLoading, failure, depth],
  );
  const view = useFlowDiagram({ graph, key: `${source.key}:${depth}`, settings, isWide: !isPhone });
  const [isListOpen, openList] = useState(false);

  /** Escape first closes the list of problems or clears the selection, and only then closes the dialog. */
  function onEscape(event: KeyboardEvent<HTMLElement>) {
    // menus that were opened from this dialog handle Escape themselves
    const isOwn = event.target instanceof Node && event.currentTarget.contains(event.target);
    // React also passes on events from portals, such as menus that are drawn elsewhere in the
    // page. Their target lies outside this element in the DOM, so `contains` tells them apart.
    if (event.key !== 'Escape' || !isOwn) return;
    if (isListOpen) openList(false);
    else if (view.selected) view.act.clear();
    else return;
    // Stopped in the capture phase, before the dialog's own key handler could close it too. With
    // nothing left to close or clear, the event passes through.
    event.stopPropagation();
  }

  const isFullScreen = isPhone || settings.isFullScreen;
  return (
    <BaseDialog
      open={open}
      onClose={onClose}
      onKeyDownCapture={onEscape}
      aria-labelledby="titulo-visualizador-processo"
      fullScreen={isFullScreen}
      maxWidth={false}
      slotProps={{
        transition: { onExited: onClosed },
        paper: { sx: isFullScreen ? undefined : { width: '94%', maxWidth: 1800, height: '90%', m: 0 } },
      }}
    >
      <FlowHeader
        {...{ source, view, settings, change, onClose, formId, isPhone }}
        form={{ codigo: formCode, nome: formName }}
        onChangeProcess={chosenProcessId ? () => chooseProcess(null) : undefined}
      />
      {graph && <FormStageButtons view={view} />}
      <FlowDiagramWithDetails
        {...{ source, view, settings, change, isPhone, isListOpen, openList, chooseProcess }}
        hasFlow={graph !== null}
      />
    </BaseDialog>
  );
}
