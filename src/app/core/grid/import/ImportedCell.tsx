import { Chip, Tooltip } from '@mui/material';
import { isClearFieldMarker } from './importFile';

/** Cell of an imported sheet. Shows a chip if the cell says that the field is to be cleared. */
export function ImportedCell({ value }: { value: string | null }) {
  if (!isClearFieldMarker(value)) return value || '—';
  return (
    <Tooltip title="Este campo será limpo ao confirmar a importação.">
      <Chip size="small" variant="outlined" color="warning" label="Limpar campo" />
    </Tooltip>
  );
}
