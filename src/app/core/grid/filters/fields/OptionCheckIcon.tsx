import CheckBoxIcon from '@mui/icons-material/CheckBox';
import CheckBoxOutlineBlankIcon from '@mui/icons-material/CheckBoxOutlineBlank';
import { ListItemIcon } from '@mui/material';

/**
 * Shows whether a menu option is selected. Only an icon: a real checkbox would be a second control inside the option.
 */
export function OptionCheckIcon({ isChosen }: { isChosen: boolean }) {
  return (
    <ListItemIcon>
      {isChosen ? (
        <CheckBoxIcon fontSize="small" color="primary" />
      ) : (
        <CheckBoxOutlineBlankIcon fontSize="small" />
      )}
    </ListItemIcon>
  );
}
