/*
 * Wraps LabelledInput and switches its type between 'password' and 'text' with a button at the end
 * of the input.
 */
import VisibilityIcon from '@mui/icons-material/Visibility';
import VisibilityOffIcon from '@mui/icons-material/VisibilityOff';
import { IconButton, InputAdornment } from '@mui/material';
import { type ComponentProps, useState } from 'react';
import { LabelledInput } from '../LabelledInput';

/** Password input with a button that shows the password. */
export function PasswordField(field: ComponentProps<typeof LabelledInput>) {
  // Local to each field, so showing one password leaves others masked; a newly mounted field
  // starts hidden.
  const [isShown, setShown] = useState(false);
  // The type and the end adornment follow the spread, so they win over the caller's.
  return (
    <LabelledInput
      {...field}
      type={isShown ? 'text' : 'password'}
      endAdornment={
        <InputAdornment position="end">
          <IconButton
            edge="end"
            aria-label={isShown ? 'Ocultar senha' : 'Mostrar senha'}
            disabled={field.disabled}
            onClick={() => setShown(!isShown)}
          >
            {isShown ? <VisibilityOffIcon /> : <VisibilityIcon />}
          </IconButton>
        </InputAdornment>
      }
    />
  );
}
