import '@fontsource-variable/inter/wght.css';
import { createTheme, type Theme, touchRippleClasses } from '@mui/material';
import { ptBR } from '@mui/material/locale';

/**
 * Minimum contrast ratio of text. Workers use the app in sunlight and with gloves: text needs a contrast of 7:1, and
 * touch targets a height of 44 pixels.
 */
export const MIN_CONTRAST = 7;
const TOUCH_SCREEN = '@media (max-width: 599.95px), (pointer: coarse)';
const TOUCH_SIZE = 44;

/**
 * Matches a phone in landscape or with an open keyboard: no bar may take space from the field being edited. Also matches
 * printed pages, on which a bar would cover text.
 */
export const LOW_WINDOW = '@media print, (max-height: 480px)';

const DARK_GREY = '#3f4854';
const PALE_GREY = '#eceff3';
/** Grey with the contrast of 3:1 that borders of fields need, on white and on the page's grey. */
const MEDIUM_GREY = '#7b8490';

export const theme = createTheme(
  {
    palette: {
      contrastThreshold: MIN_CONTRAST,
      primary: { light: '#0f766e', main: '#0d544f', dark: '#093b38' },
      secondary: { main: '#6b1f7a' },
      // `light` tints the background of alerts
      error: { light: '#ef5350', main: '#991b1b' },
      warning: { light: '#ff9800', main: '#6f4a00' },
      info: { light: '#03a9f4', main: '#0b4f8a' },
      success: { light: '#4caf50', main: '#14532d' },
      text: { secondary: DARK_GREY },
      action: { active: DARK_GREY, disabled: MEDIUM_GREY },
      background: { default: '#f4f6f8' },
    },
    shape: { borderRadius: 10 },
    motion: { reducedMotion: 'system' },
    typography: {
      fontFamily: '"Inter Variable", Inter, system-ui, sans-serif',
      button: { textTransform: 'none', fontWeight: 600 },
    },
    // a white band inside the focus ring makes it visible on dark and coloured backgrounds
    focusVisible: { boxShadow: '0 0 0 4px #fff', insetOverrides: { boxShadow: 'none' } },
    components: {
      MuiCssBaseline: {
        styleOverrides: ({ focusVisible }) => ({
          // for links, headings and other elements, as MUI styles the focus only of its own controls
          ':focus-visible': focusVisible,
          // elements that are scrolled into view must not end up below a bar or a notice
          html: { scrollPaddingBlock: 80, [LOW_WINDOW]: { scrollPaddingBlock: '72px 8px' } },
        }),
      },
      ...touchTargetStyles(),
      ...fieldStyles(),
      ...dialogStyles(),
      ...alertStyles(),
      MuiTooltip: { styleOverrides: { tooltip: { backgroundColor: '#2b323b' } } },
      // the default track has the bar's colour, so an empty bar would look full
      MuiLinearProgress: { styleOverrides: { root: { backgroundColor: PALE_GREY } } },
      MuiAppBar: { styleOverrides: { root: { [LOW_WINDOW]: { position: 'static' } } } },
    },
  },
  ptBR,
);

function touchTargetStyles(): Theme['components'] {
  const tall = { [TOUCH_SCREEN]: { minHeight: TOUCH_SIZE } };
  const square = { [TOUCH_SCREEN]: { minWidth: TOUCH_SIZE, minHeight: TOUCH_SIZE } };
  return {
    MuiButtonBase: {
      styleOverrides: {
        // hides MUI's pulsating focus effect, as the focus ring is enough
        root: { [`& .${touchRippleClasses.ripplePulsate}`]: { display: 'none' }, ...tall },
      },
    },
    // names given by users may be wider than a phone's screen
    MuiMenuItem: { styleOverrides: { root: { whiteSpace: 'normal', ...tall } } },
    MuiIconButton: { styleOverrides: { root: square } },
    MuiCheckbox: { styleOverrides: { root: square } },
    MuiRadio: { styleOverrides: { root: square } },
    MuiPaginationItem: {
      styleOverrides: {
        // without margins, seven buttons fit in one row on the narrowest phone
        root: { [TOUCH_SCREEN]: { ...square[TOUCH_SCREEN], margin: 0 } },
        ellipsis: { [TOUCH_SCREEN]: { lineHeight: `${TOUCH_SIZE}px` } },
      },
    },
    MuiSwitch: {
      styleOverrides: {
        root: { [TOUCH_SCREEN]: { height: TOUCH_SIZE, paddingBlock: (TOUCH_SIZE - 14) / 2 } },
      },
    },
    MuiSlider: { styleOverrides: { root: { [TOUCH_SCREEN]: { paddingBlock: 20 } } } },
    MuiChip: {
      styleOverrides: {
        root: {
          [TOUCH_SCREEN]: {
            '&.MuiChip-clickable, &.MuiChip-deletable': { minHeight: TOUCH_SIZE, borderRadius: 22 },
          },
        },
        deleteIcon: {
          [TOUCH_SCREEN]: { '&&': { width: 38, height: TOUCH_SIZE, padding: '11px 8px', margin: 0 } },
        },
      },
    },
    // disabled buttons may show progress, so their text must stay readable
    MuiButton: {
      styleOverrides: { contained: { '&.Mui-disabled:not(.MuiButton-loading)': { color: DARK_GREY } } },
    },
  };
}

function fieldStyles(): Theme['components'] {
  return {
    MuiInputBase: {
      styleOverrides: {
        root: {
          [TOUCH_SCREEN]: { minHeight: TOUCH_SIZE },
          // read-only fields must not look editable
          '&.Mui-disabled, &:has([readonly]:not([aria-hidden="true"]))': { backgroundColor: PALE_GREY },
        },
        input: {
          // Safari shows today's date in an empty date field, and greys it out only on a light background
          backgroundColor: 'rgb(255 255 255 / 0)',
          // lets fields grow with the phone's font size, except date and time fields, which would become too high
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
          '&.Mui-disabled .MuiOutlinedInput-notchedOutline': { borderColor: 'rgb(0 0 0 / 0.23)' },
          // on touch screens, a field stays in the hover state after a tap
          '@media (hover: none)': {
            '&:hover:not(.Mui-focused, .Mui-error, .Mui-disabled) fieldset': { borderColor: MEDIUM_GREY },
          },
          // the `textarea` inside is already high enough
          variants: [
            { props: { size: 'small', multiline: true }, style: { [TOUCH_SCREEN]: { paddingBlock: 0 } } },
          ],
        },
        notchedOutline: { borderColor: MEDIUM_GREY },
        // the input fills the whole height of a small field, as a tap beside it wouldn't open the list
        input: {
          variants: [{ props: { size: 'small' }, style: { [TOUCH_SCREEN]: { paddingBlock: 10.5 } } }],
        },
      },
    },
    MuiInputLabel: {
      styleOverrides: {
        root: {
          '&.Mui-disabled': { color: DARK_GREY },
          variants: [{ props: { size: 'small', shrink: false }, style: { [TOUCH_SCREEN]: { top: 2 } } }],
        },
      },
    },
    MuiFormHelperText: { styleOverrides: { root: { '&.Mui-disabled': { color: DARK_GREY } } } },
    MuiFormLabel: { styleOverrides: { root: { '&.Mui-disabled': { color: DARK_GREY } } } },
    MuiFormControlLabel: { styleOverrides: { label: { '&.Mui-disabled': { color: DARK_GREY } } } },
  };
}

function alertStyles(): Theme['components'] {
  return {
    MuiAlert: {
      styleOverrides: {
        root: {
          // on phones, moves an alert's button below its text
          '@media (max-width: 599.95px)': {
            '&:has(.MuiAlert-action > .MuiButton-root)': {
              flexWrap: 'wrap',
              '& .MuiAlert-message': { flexBasis: 'calc(100% - 40px)' },
            },
          },
        },
        // breaks long e-mail addresses on phones
        message: { overflowWrap: 'anywhere' },
      },
    },
  };
}

function dialogStyles(): Theme['components'] {
  return {
    MuiDialog: {
      styleOverrides: {
        // the second click of a double click would select text in the dialog that the first one opened
        container: { userSelect: 'none' },
        // in a low window the whole dialog scrolls, as its title and buttons would leave no space for the fields
        paper: {
          userSelect: 'text',
          // keeps the dialog clear of the phone's system bars by a border: padding wouldn't move elements that are
          // placed in a corner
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
          // with a large font, the whole dialog scrolls instead of a tiny area between title and buttons
          minHeight: 'calc-size(max-content, min(size, 200px))',
          [LOW_WINDOW]: { flex: 'none', overflowY: 'visible' },
        },
      },
    },
    // aligns the buttons with the fields, and puts them below an error message
    MuiDialogActions: { styleOverrides: { root: { order: 1, padding: '16px 24px', userSelect: 'none' } } },
  };
}
