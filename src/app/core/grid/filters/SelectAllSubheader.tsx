import { Button, ListSubheader } from '@mui/material';

interface SelectAllSubheaderProps {
  canSelectAll: boolean;
  canClear: boolean;
  onSelectAll: () => void;
  onClear: () => void;
}

/**
 * Heads the menu of a multiple choice. It takes none of the properties that the menu hands to its options: it
 * is no option, so pressing its buttons neither chooses nor closes anything.
 */
export function SelectAllSubheader({
  canSelectAll,
  canClear,
  onSelectAll,
  onClear,
}: SelectAllSubheaderProps) {
  return (
    <ListSubheader
      disableSticky
      sx={{ px: 1, pb: 0.5, mb: 1, lineHeight: 'normal', borderBottom: 1, borderColor: 'divider' }}
    >
      <SubheaderButton enabled={canSelectAll} onClick={onSelectAll}>
        Marcar todos
      </SubheaderButton>
      <SubheaderButton enabled={canClear} onClick={onClear}>
        Desmarcar todos
      </SubheaderButton>
    </ListSubheader>
  );
}

interface SubheaderButtonProps {
  enabled: boolean;
  onClick: () => void;
  children: string;
}

/** Each press uses the button up. It keeps the focus all the same, or the keyboard would fall out of the menu. */
function SubheaderButton({ enabled, onClick, children }: SubheaderButtonProps) {
  return (
    <Button
      size="small"
      aria-disabled={!enabled}
      onClick={enabled ? onClick : undefined}
      sx={enabled ? undefined : { color: 'text.disabled', cursor: 'default' }}
    >
      {children}
    </Button>
  );
}
