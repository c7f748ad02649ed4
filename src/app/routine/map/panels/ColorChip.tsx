import { Chip } from '@mui/material';
import { chipColors } from '../../../core/widgets/chips/classifications';

interface ColorChipProps {
  /** The status colour on the map. The chip uses another shade if its text would be hard to read. */
  color: string;
  label: string;
  title?: string;
}

export function ColorChip({ color, label, title }: ColorChipProps) {
  const { background, text } = chipColors(color, true);
  return <Chip size="small" label={label} title={title} sx={{ bgcolor: background, color: text }} />;
}
