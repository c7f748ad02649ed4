/*
 * Frames the details of whatever is selected and picks the content by the selection's kind. Width
 * and collapsing follow the settings held by the caller, and changes go back through `change`.
 * Selecting, clearing and deselecting go through the view's actions. A hook moves the keyboard
 * focus into the panel when a selection would otherwise leave it stranded, and remembers which
 * diagram element should get it back when the panel unmounts.
 */
import ChevronLeftIcon from '@mui/icons-material/ChevronLeft';
import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import CloseIcon from '@mui/icons-material/Close';
import { Box, ButtonBase, Typography } from '@mui/material';
import { useEffect, useRef } from 'react';
import { phrase } from '../../../../text/words/agreement';
import { ActionButton } from '../../../core/widgets/ActionButton';
import type { ChangeSettings, FlowSettings } from '../view/flowSettings';
import type { Selected } from '../view/selection';
import type { FlowView } from '../view/useFlowDiagram';
import { ConnectionDetails } from './ConnectionDetails';
import { StageDetails } from './StageDetails';
import { TargetActionDetails } from './TargetActionDetails';

interface DetailsPanelProps {
  view: FlowView;
  selected: Selected;
  settings: FlowSettings;
  change: ChangeSettings;
  isPhone: boolean;
}

/** Details of the selected element: beside the diagram, or on top of it on a phone. */
export function DetailsPanel({ view, selected, settings, change, isPhone }: DetailsPanelProps) {
  // On a phone the stored setting is ignored, as the panel covers the diagram and has no collapse
  // button there. The setting itself stays unchanged for wider screens.
  const isCollapsed = settings.isCollapsed && !isPhone;
  const toggle = () => change({ isCollapsed: !isCollapsed });
  const panel = useFocusDetailsPanel(selected);
  // Needs one entry for each kind of selection. The result is both the visible heading and the
  // region's accessible name, which remains when collapsing hides the heading.
  const title = {
    stage: 'Detalhes da etapa',
    connection: 'Detalhes da conexão',
    targetAction: `Ação ${phrase('na', view.words.target)}`,
  }[selected.kind];
  return (
    <Box
      ref={panel}
      role="region"
      aria-label={title}
      tabIndex={-1}
      sx={{
        display: 'flex',
        flexDirection: 'column',
        flexShrink: 0,
        ...(isPhone
          ? { position: 'absolute', inset: 0, zIndex: 2 }
          : { width: isCollapsed ? 48 : { sm: 360, md: 390 }, borderLeft: 1, borderColor: 'divider' }),
        bgcolor: 'background.paper',
        transition: 'width 180ms',
      }}
    >
      <Box
        sx={{ display: 'flex', alignItems: 'center', gap: 0.5, pl: isCollapsed ? 0.5 : 2, pr: 0.5, py: 0.5 }}
      >
        {!isCollapsed && (
          <Typography component="h3" sx={{ flex: 1, fontWeight: 700 }}>
            {title}
          </Typography>
        )}
        {!isPhone && (
          <ActionButton
            label="Recolher painel de detalhes"
            tooltip={isCollapsed ? 'Expandir painel de detalhes' : 'Recolher painel de detalhes'}
            aria-expanded={!isCollapsed}
            onClick={toggle}
          >
            {isCollapsed ? <ChevronLeftIcon /> : <ChevronRightIcon />}
          </ActionButton>
        )}
        {!isCollapsed && (
          // on a phone, closing the panel shows the diagram: `clear` would zoom out from the selected element
          <ActionButton label="Fechar painel" onClick={isPhone ? view.act.deselect : view.act.clear}>
            <CloseIcon />
          </ActionButton>
        )}
      </Box>
      {isCollapsed ? (
        <ButtonBase
          onClick={toggle}
          sx={{ flex: 1, writingMode: 'vertical-rl', transform: 'rotate(180deg)' }}
        >
          Detalhes da seleção
        </ButtonBase>
      ) : (
        <Box
          // a new key for each selection scrolls to the top
          key={selected.item.id}
          sx={{ flex: 1, minHeight: 0, overflowY: 'auto', px: 2, pb: 2 }}
        >
          {selected.kind === 'stage' && (
            <StageDetails view={view} stage={selected.item} settings={settings} change={change} />
          )}
          {selected.kind === 'connection' && <ConnectionDetails view={view} connection={selected.item} />}
          {selected.kind === 'targetAction' && (
            <TargetActionDetails words={view.words} action={selected.item} />
          )}
        </Box>
      )}
    </Box>
  );
}

/** Moves the keyboard focus to the details, and back to the stage or connection when they close. */
function useFocusDetailsPanel({ kind, item: { id } }: Selected) {
  const panel = useRef<HTMLDivElement>(null);
  // Element id of the last selected stage or connection. It is a ref because the cleanup on
  // unmount must read the latest value, and changing it needs no new render.
  const origin = useRef('');
  // Runs on mount and whenever another element is selected. A focus that is neither lost nor on
  // the canvas stays where it is, so selecting doesn't pull it away from other controls.
  useEffect(() => {
    const { activeElement } = document;
    // the clicked button has lost the focus if it has disappeared or is covered by the panel
    const isLost = activeElement === document.body || Boolean(activeElement?.closest('[inert]'));
    // `:focus-visible` limits this to focus the browser would indicate, typically from the
    // keyboard. After an ordinary mouse click on a canvas button, the focus stays on that button.
    const isOnCanvas = activeElement?.closest('[data-no-drag]') && activeElement.matches(':focus-visible');
    if (isLost || isOnCanvas) panel.current?.focus({ preventScroll: true });
    // A target action leaves the previous origin in place: after stage 7 and then one of its
    // actions, the focus still returns to `graph-node-7`.
    if (kind !== 'targetAction') origin.current = kind === 'stage' ? `graph-node-${id}` : `edge-label-${id}`;
  }, [kind, id]);
  // The empty dependency list makes this cleanup run when the panel unmounts, not on each new
  // selection.
  useEffect(
    () => () => {
      // Removing the focused element leaves the focus on the body. Anything else means the user
      // has already moved on, and the focus must not be taken from there.
      if (document.activeElement !== document.body) return;
      const element = document.getElementById(origin.current);
      // Prefers a button inside the element, and does nothing if the element is no longer in the
      // document. `preventScroll` keeps the browser from scrolling to it.
      (element?.querySelector('button') ?? element)?.focus({ preventScroll: true });
    },
    [],
  );
  return panel;
}
