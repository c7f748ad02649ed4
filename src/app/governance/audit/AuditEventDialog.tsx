/*
 * Shows one audit event in a dialog: a list of labelled values, then the metadata as indented
 * JSON. Values go through `textOrDash`, so absent ones need no special case here. The Portal and
 * route texts come from the same functions as the grid's columns, which keeps both views alike.
 * The component holds no state; the caller supplies the event and decides when the dialog is open.
 */
import { Box, Button, DialogActions, DialogContent, DialogTitle, Typography } from '@mui/material';
import type { AuditEvent } from '../../../client/records/audit';
import { type CellText, formatCellValue, textOrDash } from '../../../text/cells';
import { BaseDialog } from '../../core/widgets/dialogs/BaseDialog';
import { formatRoute, portalNameOf } from './auditColumns';

interface AuditEventDialogProps {
  event: AuditEvent;
  /**
   * Separate from `event`, so that the content is still there while the dialog closes.
   */
  open: boolean;
  onClose: () => void;
}

export function AuditEventDialog({ event, open, onClose }: AuditEventDialogProps) {
  const { metadados } = event;
  // The labels also serve as React keys and must therefore be unique. Unlike the grid, an event
  // without a user gets no "Sistema" here: name and email are tried, then the value is left to
  // `textOrDash`.
  const details: [label: string, value: CellText][] = [
    ['ID', event.id],
    ['Data/Hora', formatCellValue(event.created_at, 'datetime')],
    ['Ação', event.acao],
    ['Entidade', event.entidade],
    ['ID da entidade', event.entidade_id],
    ['Usuário', event.usuario_nome || event.usuario_email],
    ['Portal', portalNameOf(event)],
    ['Papel global', event.papel_global],
    ['IP', event.ip],
    ['Método/Rota', formatRoute(event)],
    ['Status HTTP', event.status_http],
    ['Mensagem', event.mensagem],
  ];
  return (
    <BaseDialog open={open} fullWidth maxWidth="md" onClose={onClose}>
      <DialogTitle>Detalhe do evento</DialogTitle>
      <DialogContent>
        <Box component="dl" sx={DETAIL_STYLES}>
          {details.map(([label, value]) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd>{textOrDash(value)}</dd>
            </div>
          ))}
        </Box>
        <Typography component="h3" variant="subtitle1" sx={{ mt: 2, mb: 1, fontWeight: 700 }}>
          Metadados sanitizados
        </Typography>
        <Box component="pre" tabIndex={0} sx={METADATA_STYLES}>
          {metadados === undefined ? '—' : JSON.stringify(metadados, null, 2)}
        </Box>
      </DialogContent>
      <DialogActions>
        <Button autoFocus onClick={onClose}>
          Fechar
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}

/**
 * Phones show each label above its value, wider screens beside it. IDs and messages without spaces
 * may break at any character, so they don't widen the dialog.
 */
const DETAIL_STYLES = {
  m: 0,
  '& > div': { display: 'flex', flexDirection: { xs: 'column', sm: 'row' }, columnGap: 2, py: 0.5 },
  '& dt': { minWidth: 150, fontWeight: 700 },
  '& dd': { m: 0, overflowWrap: 'anywhere' },
};

/**
 * Long metadata scrolls inside its own box; the `tabIndex` on that box lets keyboard users scroll
 * it.
 */
const METADATA_STYLES = {
  m: 0,
  p: 1.5,
  maxHeight: 320,
  overflow: 'auto',
  borderRadius: 1,
  bgcolor: 'action.hover',
  fontSize: '0.8125rem',
};
