/*
 * Draws the icon of a save status: a spinner for the tone 'default', otherwise one of three
 * Material icons, coloured by the tone.
 */
import CheckCircleOutlineIcon from '@mui/icons-material/CheckCircleOutlineOutlined';
import ErrorOutlineIcon from '@mui/icons-material/ErrorOutlined';
import WarningAmberIcon from '@mui/icons-material/WarningAmber';
import { CircularProgress } from '@mui/material';
import type { SaveStatus } from './describeSaveStatus';

const ICONS = { error: ErrorOutlineIcon, warning: WarningAmberIcon, success: CheckCircleOutlineIcon };

interface SaveStatusIconProps extends Pick<SaveStatus, 'tone'> {
  /** Whether everything that was entered is saved, even if answers are still missing. */
  isSafe?: boolean;
}

export function SaveStatusIcon({ tone, isSafe = false }: SaveStatusIconProps) {
  if (tone === 'default') return <CircularProgress size={16} aria-hidden />;
  // `isSafe` changes the shape alone: a 'warning' then gets the check mark but keeps the warning
  // colour.
  const Icon = ICONS[isSafe ? 'success' : tone];
  return <Icon fontSize="small" color={tone} />;
}
