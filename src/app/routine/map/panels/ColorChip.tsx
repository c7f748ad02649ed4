import { Chip } from '@mui/material';
import { chipColors } from '../../../core/widgets/chips/classifications';

interface ColorChipProps {
  /** The same as on the map, or a shade of it on which letters can be read. */
  color: string;
  label: string;
  title?: string;
}

export function ColorChip({ color, label, title }: ColorChipProps) {
  const { background, text } = chipColors(color, true);
  return <Chip size="small" label={label} title={title} sx={{ bgcolor: background, color: text }} />;
}
