import { Chip } from '@mui/material';
import { EXECUTION_STATUSES, type StatusDisplay } from '../../../../form/statuses';

type Looks = Readonly<Partial<Record<string, StatusDisplay & { shortLabel?: string }>>>;

/** Of an execution, of its way to the server, and of a record that can be switched off. */
const LOOKS: Looks = {
  ...EXECUTION_STATUSES,
  SINCRONIZADA: { label: 'Sincronizada', color: 'success' },
  PENDENTE_SYNC: { label: 'Pendente de sincronização' },
  ERRO_SYNC: { label: 'Erro de sincronização', color: 'error' },
  true: { label: 'Ativo' },
  false: { label: 'Inativo' },
};

interface StatusChipProps {
  value: string | boolean | null | undefined;
  /** Reviews have a table of their own. */
  looks?: Looks;
  compact?: boolean;
  /** With the whole label, where there is room. */
  inFull?: boolean;
}

/** A code that no table knows, as a newer server may send, is shown as it is. */
export function StatusChip({ value, looks = LOOKS, compact = false, inFull = false }: StatusChipProps) {
  const code = String(value ?? '') || '—';
  const { label, shortLabel = label, color, isOutlined } = looks[code] ?? { label: code };
  return (
    <Chip
      size="small"
      label={inFull ? label : shortLabel}
      color={color}
      variant={isOutlined ? 'outlined' : 'filled'}
      sx={compact ? { height: 20, fontSize: '0.75rem' } : undefined}
    />
  );
}
