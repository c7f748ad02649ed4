import CheckBoxIcon from '@mui/icons-material/CheckBox';
import CheckBoxOutlineBlankIcon from '@mui/icons-material/CheckBoxOutlineBlank';
import { ListItemIcon } from '@mui/material';

/** Shows whether a menu entry is chosen. The entry itself is the control, so this must not be another one. */
export function ChoiceMark({ isChosen }: { isChosen: boolean }) {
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
