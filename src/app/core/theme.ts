import '@fontsource-variable/inter/wght.css';
import { createTheme } from '@mui/material';
import { ptBR } from '@mui/material/locale';

const PRIMARY = '#0f766e';

/** Stands clear of whatever has the focus, so that it shows on light, dark and coloured grounds. */
const FOCUS_RING = {
  outline: `3px solid ${PRIMARY}`,
  outlineOffset: 2,
  boxShadow: '0 0 0 2px #fff',
};

export const theme = createTheme(
  {
    palette: { primary: { main: PRIMARY }, background: { default: '#f4f6f8' } },
    shape: { borderRadius: 10 },
    typography: {
      fontFamily: '"Inter Variable", Inter, system-ui, sans-serif',
      button: { textTransform: 'none', fontWeight: 600 },
    },
    components: {
      MuiCssBaseline: { styleOverrides: { ':focus-visible': FOCUS_RING } },
      MuiButtonBase: { styleOverrides: { root: { '&.Mui-focusVisible': FOCUS_RING } } },
      // its words begin where the ring would be
      MuiCheckbox: {
        styleOverrides: { root: { '&.Mui-focusVisible': { outlineOffset: -4, boxShadow: 'none' } } },
      },
    },
  },
  ptBR,
);
