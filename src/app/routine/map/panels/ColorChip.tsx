import { Chip } from '@mui/material';
import { getReadableChipColors } from '../../../core/widgets/chips/classifications';

interface ColorChipProps {
  /** The status colour on the map. The chip uses another shade if its text would be hard to read. */
  color: string;
  label: string;
  title?: string;
}

export function ColorChip({ color, label, title }: ColorChipProps) {
  const { background, text } = getReadableChipColors(color, true);
  return <Chip size="small" label={label} title={title} sx={{ bgcolor: background, color: text }} />;
}
