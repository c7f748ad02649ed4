/*
 * Renders a button with the number of problems in the diagram and, while open, a list of them in
 * four groups. The issues are already sorted into errors, warnings, loops and returns by the view;
 * each becomes a list item whose button leads to its place in the diagram. Whether the list is
 * open is the parent's state, so every opening and closing goes through `onOpen`.
 */
import CloseIcon from '@mui/icons-material/Close';
import WarningAmberIcon from '@mui/icons-material/WarningAmber';
import { Box, Button, Paper, Typography } from '@mui/material';
import { Children, type ReactNode } from 'react';
import type { FlowAlert } from '../../../../form/records/processRecords';
import { ActionButton } from '../../../core/widgets/ActionButton';
import { type FlowLoop, findElementOfAlert } from '../view/flowIssues';
import type { Selection } from '../view/selection';
import { formatStageName, getStageCodeOrName } from '../view/stageTexts';
import type { FlowView } from '../view/useFlowDiagram';

interface IssuesPanelProps {
  view: FlowView;
  isOpen: boolean;
  /**
   * Receives the wanted state, not a request to toggle.
   */
  onOpen: (isOpen: boolean) => void;
}

/** Button with the number of problems, which opens their list. */
export function IssuesPanel({ view: { graph, issues, act }, isOpen, onOpen }: IssuesPanelProps) {
  const { errors, warnings, loops, returns, count } = issues;
  // The whole panel depends on `count`. Allowed returns are listed as a group of their own, but if
  // `count` is zero they don't make the button appear.
  if (count === 0) return null;

  // Closes the list first, so that it doesn't cover the element it leads to, then selects that
  // element. `isSought` tells the selection that the user is looking for the element. An alert
  // that belongs to nothing in the diagram gives no selection, so its button just closes the list.
  function locate(selection: Selection | null) {
    onOpen(false);
    if (selection) act.select({ ...selection, isSought: true });
  }
  // Looked up on click, in the graph of the current render.
  const alertEntry = (alert: FlowAlert) => (
    <IssueListItem onLocate={() => locate(findElementOfAlert(alert, graph))}>{alert.mensagem}</IssueListItem>
  );
  const loopEntry = (loop: FlowLoop) => (
    <IssueListItem onLocate={() => locate(toLoopSelection(loop))}>
      <b>Origem:</b> {formatStageName(loop, 'origem')}
      <br />
      <b>Destino:</b> {formatStageName(loop, 'destino')}
      <br />
      <b>Motivo:</b> {loop.mensagem}
    </IssueListItem>
  );
  // Returns are allowed, so they get one short line and a shorter button text than loops that need
  // attention.
  const returnEntry = (loop: FlowLoop) => (
    <IssueListItem locateText="Localizar →" onLocate={() => locate(toLoopSelection(loop))}>
      {getStageCodeOrName(loop, 'origem')} ↺ Retorna para {formatStageName(loop, 'destino')}
    </IssueListItem>
  );
  // The box is the anchor for the list, which is placed 8px below the button and floats over what
  // follows instead of pushing it down.
  return (
    <Box sx={{ position: 'relative', flexShrink: 0 }}>
      <Button
        id="btn-alertas-inconsistencias"
        size="small"
        variant="contained"
        color={errors.length > 0 ? 'error' : 'warning'}
        startIcon={<WarningAmberIcon />}
        aria-expanded={isOpen}
        onClick={() => onOpen(!isOpen)}
      >
        {count} {count === 1 ? 'inconsistência detectada' : 'inconsistências detectadas'}
      </Button>
      {isOpen && (
        <Paper
          id="drawer-inconsistencias"
          role="region"
          aria-label="Inconsistências e alertas"
          elevation={8}
          sx={{
            position: 'absolute',
            top: 'calc(100% + 8px)',
            zIndex: 1,
            display: 'flex',
            flexDirection: 'column',
            width: { xs: 'calc(100vw - 32px)', sm: 460 },
            // keeps the list inside the dialog if the window is low
            maxHeight: 'min(72vh, 100cqh - 52px)',
          }}
        >
          <Box sx={{ display: 'flex', alignItems: 'center', pl: 2, pr: 1, py: 0.5 }}>
            <Typography component="h3" sx={{ flex: 1, fontWeight: 700 }}>
              Inconsistências e Alertas ({count})
            </Typography>
            <ActionButton label="Fechar lista" onClick={() => onOpen(false)}>
              <CloseIcon />
            </ActionButton>
          </Box>
          <Box sx={{ overflowY: 'auto', px: 2, pb: 2 }}>
            <IssueGroup title="Erros Bloqueantes" colour="error.main" entries={errors.map(alertEntry)} />
            <IssueGroup title="Ciclos Não Autorizados" colour="error.main" entries={loops.map(loopEntry)} />
            <IssueGroup
              title="Avisos de Inconsistência"
              colour="warning.main"
              entries={warnings.map(alertEntry)}
            />
            <IssueGroup
              title="Retornos Operacionais Permitidos"
              colour="text.primary"
              entries={returns.map(returnEntry)}
            />
          </Box>
        </Paper>
      )}
    </Box>
  );
}

/**
 * A loop is best shown by the connection that closes it. Without a connection id, the stage where
 * the loop starts is selected instead: a loop from B to A with connection BA selects BA, otherwise
 * B.
 */
const toLoopSelection = ({ connectionId, origem_id }: FlowLoop): Selection =>
  connectionId ? { kind: 'connection', id: connectionId } : { kind: 'stage', id: origem_id };

/**
 * Heading with the number of entries, followed by the entries. An empty group leaves no heading
 * behind.
 */
function IssueGroup({ title, colour, entries }: { title: string; colour: string; entries: ReactNode[] }) {
  // The entries are created without keys; `Children.toArray` below gives them keys by position,
  // which is enough because the items hold no state.
  if (entries.length === 0) return null;
  return (
    <>
      <Typography component="h4" variant="body2" sx={{ mt: 1.5, mb: 0.5, fontWeight: 700, color: colour }}>
        {title} ({entries.length})
      </Typography>
      <Box component="ul" sx={{ m: 0, p: 0, listStyle: 'none' }}>
        {Children.toArray(entries)}
      </Box>
    </>
  );
}

interface IssueListItemProps {
  /**
   * Replaces the default button text, as the allowed returns do.
   */
  locateText?: string;
  onLocate: () => void;
  children: ReactNode;
}

/**
 * Long words and codes may break anywhere, so they can't widen the list.
 */
function IssueListItem({ locateText = 'Localizar no fluxograma →', onLocate, children }: IssueListItemProps) {
  return (
    <Box component="li" sx={{ py: 1, borderTop: 1, borderColor: 'divider', overflowWrap: 'anywhere' }}>
      <Typography variant="body2" component="div">
        {children}
      </Typography>
      <Button size="small" onClick={onLocate} sx={{ ml: -0.5 }}>
        {locateText}
      </Button>
    </Box>
  );
}
