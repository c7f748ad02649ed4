import { Chip } from '@mui/material';
import { EXECUTION_STATUSES, type StatusDisplay } from '../../../../form/statuses';

type Looks = Readonly<Partial<Record<string, StatusDisplay & { shortLabel?: string }>>>;

/** Labels and colours for executions, their synchronisation, and records that can be inactive. */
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
  /** Other labels and colours, such as those of reviews. */
  looks?: Looks;
  compact?: boolean;
  /** Shows the full label, not the short one. */
  inFull?: boolean;
}

/** Shows the status as a chip. Unknown codes, which a newer server may send, appear as they are. */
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
