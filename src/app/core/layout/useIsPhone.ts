import { useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';

/** A window as narrow as a phone held upright: most dialogs take all of it. */
export const useIsPhone = () => useMediaQuery<Theme>((theme) => theme.breakpoints.down('sm'));
