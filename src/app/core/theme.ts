import '@fontsource-variable/inter/wght.css';
import { createTheme, type Theme, touchRippleClasses } from '@mui/material';
import { ptBR } from '@mui/material/locale';

/**
 * People read this in the sun and touch it with gloves on. So whatever must be read stands out from its ground at
 * 7:1 or more, and whatever a finger may touch is at least 44 pixels high. Screens take both from here.
 */
export const READABLE = 7;
const TOUCHED = '@media (max-width: 599.95px), (pointer: coarse)';
const TOUCH_SIZE = 44;

/** A phone whose keyboard is open, or that lies on its side: no bar may take room from the field being typed in. */
export const LOW_WINDOW = '@media (max-height: 480px)';

const DARK_GREY = '#3f4854';
const PALE_GREY = '#eceff3';

export const theme = createTheme(
  {
    palette: {
      contrastThreshold: READABLE,
      primary: { light: '#0f766e', main: '#0d544f', dark: '#093b38' },
      secondary: { main: '#6b1f7a' },
      // the light ones tint the messages
      error: { light: '#ef5350', main: '#991b1b' },
      warning: { light: '#ff9800', main: '#6f4a00' },
      info: { light: '#03a9f4', main: '#0b4f8a' },
      success: { light: '#4caf50', main: '#14532d' },
      text: { secondary: DARK_GREY },
      action: { active: DARK_GREY, disabled: '#7b8490' },
      background: { default: '#f4f6f8' },
    },
    shape: { borderRadius: 10 },
    typography: {
      fontFamily: '"Inter Variable", Inter, system-ui, sans-serif',
      button: { textTransform: 'none', fontWeight: 600 },
    },
    // the white band under the ring makes it stand out on dark and coloured grounds, too
    focusVisible: { boxShadow: '0 0 0 4px #fff', insetOverrides: { boxShadow: 'none' } },
    components: {
      MuiCssBaseline: {
        styleOverrides: ({ focusVisible }) => ({
          // the kit rings its own controls; this is for links, headings and whatever else can have the focus
          ':focus-visible': focusVisible,
          // what is scrolled to doesn't end under the bars, nor under a message
          html: { scrollPaddingBlock: 80, [LOW_WINDOW]: { scrollPaddingBlock: '72px 8px' } },
        }),
      },
      ...touchedControls(),
      ...fields(),
      ...dialogs(),
      ...messages(),
      MuiTooltip: { styleOverrides: { tooltip: { backgroundColor: '#2b323b' } } },
      MuiAppBar: { styleOverrides: { root: { [LOW_WINDOW]: { position: 'static' } } } },
    },
  },
  ptBR,
);

function touchedControls(): Theme['components'] {
  const tall = { [TOUCHED]: { minHeight: TOUCH_SIZE } };
  const square = { [TOUCHED]: { minWidth: TOUCH_SIZE, minHeight: TOUCH_SIZE } };
  return {
    MuiButtonBase: {
      styleOverrides: {
        // a ring says enough: the control need not pulsate as well
        root: { [`& .${touchRippleClasses.ripplePulsate}`]: { display: 'none' }, ...tall },
      },
    },
    // what people have named may be longer than a phone's window is wide
    MuiMenuItem: { styleOverrides: { root: { whiteSpace: 'normal', ...tall } } },
    MuiIconButton: { styleOverrides: { root: square } },
    MuiCheckbox: { styleOverrides: { root: square } },
    MuiRadio: { styleOverrides: { root: square } },
    MuiPaginationItem: {
      styleOverrides: {
        // seven of them fit into one row of the narrowest phone, without any room between them
        root: { [TOUCHED]: { ...square[TOUCHED], margin: 0 } },
        ellipsis: { [TOUCHED]: { lineHeight: `${TOUCH_SIZE}px` } },
      },
    },
    MuiSwitch: {
      styleOverrides: { root: { [TOUCHED]: { height: TOUCH_SIZE, paddingBlock: (TOUCH_SIZE - 14) / 2 } } },
    },
    MuiSlider: { styleOverrides: { root: { [TOUCHED]: { paddingBlock: 20 } } } },
    MuiChip: {
      styleOverrides: {
        root: {
          [TOUCHED]: {
            '&.MuiChip-clickable, &.MuiChip-deletable': { minHeight: TOUCH_SIZE, borderRadius: 22 },
          },
        },
        deleteIcon: {
          [TOUCHED]: { '&&': { width: 38, height: TOUCH_SIZE, padding: '11px 8px', margin: 0 } },
        },
      },
    },
    // these show how far the work is: they are read while they can't be pressed
    MuiButton: {
      styleOverrides: { contained: { '&.Mui-disabled:not(.MuiButton-loading)': { color: DARK_GREY } } },
    },
  };
}

function fields(): Theme['components'] {
  return {
    MuiInputBase: {
      styleOverrides: {
        root: {
          [TOUCHED]: { minHeight: TOUCH_SIZE },
          // what can only be read doesn't look like a place to write
          '&.Mui-disabled, &:has([readonly]:not([aria-hidden="true"]))': { backgroundColor: PALE_GREY },
        },
        input: {
          // Safari shows the present date in an empty date field: pale if the field has a light ground and no other fill
          backgroundColor: 'rgb(255 255 255 / 0)',
          // as high as its letters, which the phone may be set to enlarge; browsers make dates and times higher than that
          '&:not([type^="date"], [type="time"])': { height: 'auto' },
          '&::placeholder': { color: DARK_GREY, opacity: 1 },
          '&.Mui-disabled': { WebkitTextFillColor: DARK_GREY },
          '&.Mui-disabled[value=""]': { color: DARK_GREY, WebkitTextFillColor: 'currentcolor' },
        },
      },
    },
    MuiOutlinedInput: {
      styleOverrides: {
        root: {
          '&:has([readonly]:not([aria-hidden="true"])) fieldset': { borderStyle: 'dashed' },
          // the control below is high enough by itself
          variants: [
            { props: { size: 'small', multiline: true }, style: { [TOUCHED]: { paddingBlock: 0 } } },
          ],
        },
        // a small field's own control fills the height, or taps beside it would open no list
        input: {
          variants: [{ props: { size: 'small' }, style: { [TOUCHED]: { paddingBlock: 10.5 } } }],
        },
      },
    },
    MuiInputLabel: {
      styleOverrides: {
        root: {
          '&.Mui-disabled': { color: DARK_GREY },
          variants: [{ props: { size: 'small', shrink: false }, style: { [TOUCHED]: { top: 2 } } }],
        },
      },
    },
    MuiFormHelperText: { styleOverrides: { root: { '&.Mui-disabled': { color: DARK_GREY } } } },
    MuiFormLabel: { styleOverrides: { root: { '&.Mui-disabled': { color: DARK_GREY } } } },
    MuiFormControlLabel: { styleOverrides: { label: { '&.Mui-disabled': { color: DARK_GREY } } } },
  };
}

function messages(): Theme['components'] {
  return {
    MuiAlert: {
      styleOverrides: {
        root: {
          // on a phone a button stands below the text, which would have to share a line with it otherwise
          '@media (max-width: 599.95px)': {
            '&:has(.MuiAlert-action > .MuiButton-root)': {
              flexWrap: 'wrap',
              '& .MuiAlert-message': { flexBasis: 'calc(100% - 40px)' },
            },
          },
        },
        // on a phone the e-mail address that it names may be longer than a line
        message: { overflowWrap: 'anywhere' },
      },
    },
  };
}

function dialogs(): Theme['components'] {
  return {
    MuiDialog: {
      styleOverrides: {
        // the second click of a double one would select a word of the dialog that the first has opened
        container: { userSelect: 'none' },
        // in a low window title and buttons are scrolled with the fields, for which no room would be left
        paper: {
          userSelect: 'text',
          // clear of the phone's own bars; a border moves also what stands in a corner
          '&.MuiDialog-paperFullScreen': {
            border: '0 solid transparent',
            borderWidth: 'env(safe-area-inset-top) 0 env(safe-area-inset-bottom)',
          },
          [LOW_WINDOW]: {
            overflowY: 'auto',
            scrollPaddingBlock: '8px 80px',
            '&:not(.MuiDialog-paperFullScreen)': { marginBlock: 8, maxHeight: 'calc(100% - 16px)' },
          },
        },
      },
    },
    MuiDialogContent: {
      styleOverrides: {
        root: {
          // enlarged letters leave no room for it between title and buttons: then the whole is scrolled
          minHeight: 'calc-size(max-content, min(size, 200px))',
          [LOW_WINDOW]: { flex: 'none', overflowY: 'visible' },
        },
      },
    },
    // in line with the fields, and after the message that a dialog may have to show
    MuiDialogActions: { styleOverrides: { root: { order: 1, padding: '16px 24px', userSelect: 'none' } } },
  };
}
