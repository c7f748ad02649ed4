import { Box, Button } from '@mui/material';

interface SelectAllButtonsProps {
  canSelectAll: boolean;
  canClear: boolean;
  onSelectAll: () => void;
  onClear: () => void;
}

/** Buttons to select or clear all options of a multi-select. They leave its menu open. */
export function SelectAllButtons({ canSelectAll, canClear, onSelectAll, onClear }: SelectAllButtonsProps) {
  return (
    <Box>
      <FocusKeepingButton enabled={canSelectAll} onClick={onSelectAll}>
        Marcar todos
      </FocusKeepingButton>
      <FocusKeepingButton enabled={canClear} onClick={onClear}>
        Desmarcar todos
      </FocusKeepingButton>
    </Box>
  );
}

interface FocusKeepingButtonProps {
  enabled: boolean;
  onClick: () => void;
  children: string;
}

/** Button that keeps the focus when it becomes disabled: otherwise the keyboard focus would leave the menu. */
function FocusKeepingButton({ enabled, onClick, children }: FocusKeepingButtonProps) {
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
