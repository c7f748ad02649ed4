import CloseIcon from '@mui/icons-material/Close';
import WarningAmberIcon from '@mui/icons-material/WarningAmber';
import { Box, Button, Paper, Typography } from '@mui/material';
import { Children, type ReactNode } from 'react';
import type { FlowAlert } from '../../../../form/records/processRecords';
import { ActionButton } from '../../../core/widgets/ActionButton';
import { type FlowLoop, placeOfAlert } from '../view/flowIssues';
import type { Selection } from '../view/selection';
import { stageCode, stageText } from '../view/stageTexts';
import type { FlowView } from '../view/useFlowView';

interface IssuesPanelProps {
  view: FlowView;
  isOpen: boolean;
  onOpen: (isOpen: boolean) => void;
}

/** Button with the number of problems, which opens their list. */
export function IssuesPanel({ view: { graph, issues, act }, isOpen, onOpen }: IssuesPanelProps) {
  const { errors, warnings, loops, returns, count } = issues;
  if (count === 0) return null;

  function locate(selection: Selection | null) {
    onOpen(false);
    if (selection) act.select({ ...selection, isSought: true });
  }
  const alertEntry = (alert: FlowAlert) => (
    <Entry onLocate={() => locate(placeOfAlert(alert, graph))}>{alert.mensagem}</Entry>
  );
  const loopEntry = (loop: FlowLoop) => (
    <Entry onLocate={() => locate(placeOfLoop(loop))}>
      <b>Origem:</b> {stageText(loop, 'origem')}
      <br />
      <b>Destino:</b> {stageText(loop, 'destino')}
      <br />
      <b>Motivo:</b> {loop.mensagem}
    </Entry>
  );
  const returnEntry = (loop: FlowLoop) => (
    <Entry locateText="Localizar →" onLocate={() => locate(placeOfLoop(loop))}>
      {stageCode(loop, 'origem')} ↺ Retorna para {stageText(loop, 'destino')}
    </Entry>
  );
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
            // keeps the list inside the dialog in low windows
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
            <Group title="Erros Bloqueantes" colour="error.main" entries={errors.map(alertEntry)} />
            <Group title="Ciclos Não Autorizados" colour="error.main" entries={loops.map(loopEntry)} />
            <Group
              title="Avisos de Inconsistência"
              colour="warning.main"
              entries={warnings.map(alertEntry)}
            />
            <Group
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

const placeOfLoop = ({ connectionId, origem_id }: FlowLoop): Selection =>
  connectionId ? { kind: 'connection', id: connectionId } : { kind: 'stage', id: origem_id };

function Group({ title, colour, entries }: { title: string; colour: string; entries: ReactNode[] }) {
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

interface EntryProps {
  locateText?: string;
  onLocate: () => void;
  children: ReactNode;
}

function Entry({ locateText = 'Localizar no fluxograma →', onLocate, children }: EntryProps) {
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
