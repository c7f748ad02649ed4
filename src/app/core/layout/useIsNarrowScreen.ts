import { useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';

/** Whether the window has no space for tables beside the menu: phones, and tablets held upright. */
export const useIsNarrowScreen = () => useMediaQuery<Theme>((theme) => theme.breakpoints.down('md'));
