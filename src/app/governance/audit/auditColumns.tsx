/*
 * Defines the columns of the audit list and the texts that the list, its export and the event
 * dialog have in common. A column's `text` gives its plain value; `cell` is added where the screen
 * should show something else, such as a coloured chip.
 */
import { Chip } from '@mui/material';
import type { AuditEvent } from '../../../client/records/audit';
import { formatCellValue, joinOrDash } from '../../../text/cells';
import { createTextColumn, type GridColumn } from '../../core/grid/columns/gridColumns';
import { formatExportDateTime } from '../../core/grid/exports/files/exportTexts';

/** Events without a user were caused by the system. */
const userNameOf = ({ usuario_nome, usuario_email }: AuditEvent) =>
  usuario_nome || usuario_email || 'Sistema';

/**
 * An event without a Portal name counts as global; an empty name is treated like a missing one.
 */
export const portalNameOf = ({ empresa_nome }: AuditEvent) => empresa_nome || 'Global';

export const AUDIT_COLUMNS: GridColumn<AuditEvent>[] = [
  {
    key: 'created_at',
    label: 'Data/Hora',
    minWidth: 160,
    // exported files always use São Paulo time, the screen uses the device's time zone
    text: ({ created_at }) => formatExportDateTime(created_at),
    // Can differ from the exported text of the same event if the device isn't set to São Paulo
    // time.
    cell: ({ created_at }) => formatCellValue(created_at, 'datetime'),
  },
  createTextColumn('acao', 'Ação', 160),
  createTextColumn('entidade', 'Entidade', 140),
  { key: 'usuario', label: 'Usuário', minWidth: 200, text: userNameOf },
  { key: 'portal', label: 'Portal', minWidth: 180, text: portalNameOf },
  {
    key: 'resultado',
    label: 'Resultado',
    minWidth: 130,
    text: ({ sucesso }) => (sucesso ? 'Sucesso' : 'Falha'),
    // The labels repeat those of `text` above; change them together, or screen and file will
    // disagree.
    cell: ({ sucesso }) =>
      sucesso ? (
        <Chip size="small" color="success" label="Sucesso" />
      ) : (
        <Chip size="small" color="error" label="Falha" />
      ),
  },
  createTextColumn('mensagem', 'Mensagem', 260),
  { key: 'rota', label: 'Método/Rota', minWidth: 220, text: formatRoute },
  createTextColumn('ip', 'IP', 140),
];

/**
 * A column added above is visible by default unless its key is excluded here.
 */
export const DEFAULT_COLUMNS = AUDIT_COLUMNS.map(({ key }) => key).filter(
  (key) => key !== 'rota' && key !== 'ip',
);

/**
 * Must remain a function declaration: AUDIT_COLUMNS refers to it further up while the module
 * loads, and a `const` would not be initialised yet.
 */
export function formatRoute({ metodo_http, rota }: AuditEvent): string {
  // A missing method gets its own dash, so that the route isn't mistaken for the method.
  return joinOrDash([metodo_http || '—', rota], ' ');
}
