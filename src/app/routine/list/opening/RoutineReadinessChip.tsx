/*
 * Turns what the phone holds about one row into the props of a small chip, or into null when there
 * is nothing to report. The cases are tried in order and the first match wins, with the need for a
 * connection as the fallback.
 */
import { Chip, type ChipProps } from '@mui/material';
import { localFirstStateColor } from '../../../../form/localFirstState';
import { inflect, phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { canOpenOffline } from '../../data/rows/openRows';
import type { RoutineListRow } from '../../data/rows/routineRows';

/** Shows if an execution is finished, has a conflict or needs a connection. Otherwise renders nothing. */
export function RoutineReadinessChip({ row, words }: { row: RoutineListRow; words: PortalWords }) {
  const look = getReadinessChipProps(row, words);
  // The look is spread last, so a title of its own replaces the default one, which merely repeats
  // the label.
  return look && <Chip size="small" title={String(look.label)} {...look} />;
}

type ChipLook = Pick<ChipProps, 'label' | 'color' | 'variant' | 'title'>;

function getReadinessChipProps(row: RoutineListRow, { execution }: PortalWords): ChipLook | null {
  const { local, _work_package_operational: operational, _work_package_conflict: conflict } = row;
  if (local?.state && local.state !== 'EM_PREENCHIMENTO_LOCAL') {
    return { label: local.label || 'Finalizada no aparelho', color: localFirstStateColor(local.state) };
  }
  if (canOpenOffline(row)) return null;
  // Reached only by rows that can't be opened offline, so a conflict on a row that still opens
  // shows no chip.
  if (operational && conflict) return { label: 'Conflito · dados preservados', color: 'error' };
  const unprepared = `${phrase('Esta', execution)} ainda não foi ${inflect('preparada', execution)} neste aparelho.`;
  return {
    label: 'Conexão necessária',
    variant: 'outlined',
    ...(!operational && { title: unprepared }),
  };
}
