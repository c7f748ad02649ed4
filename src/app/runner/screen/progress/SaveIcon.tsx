/*
 * Draws the small icon beside a save message: a spinner for the tone 'default', otherwise a
 * Material icon in the palette colour that has the tone's name.
 */
import CheckCircleOutlineIcon from '@mui/icons-material/CheckCircleOutlineOutlined';
import ErrorOutlineIcon from '@mui/icons-material/ErrorOutlined';
import WarningAmberIcon from '@mui/icons-material/WarningAmber';
import { CircularProgress } from '@mui/material';
import type { SaveLook } from './saveLook';

const ICONS = { error: ErrorOutlineIcon, warning: WarningAmberIcon, success: CheckCircleOutlineIcon };

export function SaveIcon({ tone }: Pick<SaveLook, 'tone'>) {
  if (tone === 'default') return <CircularProgress size={16} aria-hidden />;
  // The early return leaves just the three tones that are keys of `ICONS`.
  const Icon = ICONS[tone];
  return <Icon fontSize="small" color={tone} />;
}
