import '@fontsource-variable/inter/wght.css';
import { createTheme, touchRippleClasses } from '@mui/material';
import { ptBR } from '@mui/material/locale';

export const theme = createTheme(
  {
    palette: { primary: { main: '#0f766e' }, background: { default: '#f4f6f8' } },
    shape: { borderRadius: 10 },
    typography: {
      fontFamily: '"Inter Variable", Inter, system-ui, sans-serif',
      button: { textTransform: 'none', fontWeight: 600 },
    },
    // the white band under the ring makes it stand out on dark and coloured grounds, too
    focusVisible: { boxShadow: '0 0 0 4px #fff', insetOverrides: { boxShadow: 'none' } },
    components: {
      // the kit rings its own controls; this is for links, headings and whatever else can have the focus
      MuiCssBaseline: { styleOverrides: ({ focusVisible }) => ({ ':focus-visible': focusVisible }) },
      MuiButtonBase: {
        styleOverrides: {
          // a ring says enough: the control need not pulsate as well
          root: { [`& .${touchRippleClasses.ripplePulsate}`]: { display: 'none' } },
        },
      },
    },
  },
  ptBR,
);
