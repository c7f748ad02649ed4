import { useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';

/** Whether the window is as narrow as a phone held upright: most dialogs then fill it. */
export const useIsPhoneWidth = () => useMediaQuery<Theme>((theme) => theme.breakpoints.down('sm'));
