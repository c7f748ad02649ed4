import { Chip, Tooltip } from '@mui/material';
import { isClearMarker } from './importFile';

/** A cell of the sheet as it was read. */
export function ImportedCell({ value }: { value: string | null }) {
  if (!isClearMarker(value)) return value || '—';
  return (
    <Tooltip title="Este campo será limpo ao confirmar a importação.">
      <Chip size="small" variant="outlined" color="warning" label="Limpar campo" />
    </Tooltip>
  );
}
