import { Chip } from '@mui/material';
import { getReadableChipColors } from '../../../core/widgets/chips/classifications';

interface StatusColorChipProps {
  /** The status colour on the map. The chip uses another shade if its text would be hard to read. */
  color: string;
  label: string;
  title?: string;
}

export function StatusColorChip({ color, label, title }: StatusColorChipProps) {
  const { background, text } = getReadableChipColors(color, true);
  return <Chip size="small" label={label} title={title} sx={{ bgcolor: background, color: text }} />;
}
