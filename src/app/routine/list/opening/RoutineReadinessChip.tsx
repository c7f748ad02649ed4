import { Chip, type ChipProps } from '@mui/material';
import type { LocalFirstState } from '../../../../form/localFirstState';
import type { RoutineListRow } from '../../data/rows/routineRows';

const STATE_COLORS: Readonly<Partial<Record<LocalFirstState, ChipProps['color']>>> = {
  CONFLITO: 'error',
  ERRO_RECUPERAVEL: 'warning',
  CONFIRMADA_SERVIDOR: 'success',
};

/** Says of an execution on the phone what keeps it from being filled here; nothing when all is well. */
export function RoutineReadinessChip({ row }: { row: RoutineListRow }) {
  const look = lookOf(row);
  return look && <Chip size="small" title={String(look.label)} {...look} />;
}

function lookOf(row: RoutineListRow): Pick<ChipProps, 'label' | 'color' | 'variant'> | null {
  const { local, _work_package_operational: operational, _work_package_conflict: conflict } = row;
  if (local?.state && local.state !== 'EM_PREENCHIMENTO_LOCAL') {
    return { label: local.label || 'Finalizada no aparelho', color: STATE_COLORS[local.state] ?? 'info' };
  }
  if (row._offline_created) return null;
  if (operational && conflict) return { label: 'Conflito · dados preservados', color: 'error' };
  return operational === 'READY' ? null : { label: 'Conexão necessária', variant: 'outlined' };
}
