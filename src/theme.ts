import { createTheme } from '@mui/material/styles';

// The colour roles. Their values depend on the appearance of the element.
const background = 'var(--background)';
const surface = 'var(--surface)';
const raisedSurface = 'var(--raised-surface)';
const accent = 'var(--accent)';
const secondaryAccent = 'var(--secondary-accent)';
const success = 'var(--success)';
const text = 'var(--text)';
const mutedText = 'var(--muted-text)';
const line = 'var(--line)';
const danger = 'var(--danger)';

const on = (role: string, share: number) => `color-mix(in srgb, ${role} ${share * 100}%, transparent)`;
const solid = (main: string, contrastText: string) => ({ main, light: main, dark: main, contrastText });
const font = 'var(--font)';

/**
 * One theme for both appearances. Each colour is a CSS variable that is resolved where it is used. So a page can force
 * the dark appearance with an attribute, and its dialogs still have the app's own.
 */
export const orvikTheme = createTheme({
  cssVariables: { nativeColor: true, disableCssColorScheme: true },
  palette: {
    primary: solid(accent, 'var(--on-accent)'),
    secondary: solid(secondaryAccent, 'var(--on-accent)'),
    error: solid(danger, 'light-dark(#ffffff, #330b17)'),
    success: solid(success, 'var(--on-accent)'),
    background: { default: background, paper: surface },
    text: { primary: text, secondary: mutedText, disabled: on(text, 0.38) },
    divider: line,
    action: {
      active: text,
      hover: on(text, 0.06),
      selected: on(accent, 0.12),
      disabled: on(text, 0.34),
      disabledBackground: on(text, 0.1),
      focus: on(accent, 0.14),
    },
  },
  shape: { borderRadius: 14 },
  typography: {
    fontFamily: font,
    fontWeightMedium: 600,
    h3: { fontSize: '2.375rem', fontWeight: 600, letterSpacing: '-0.08125rem', lineHeight: 1.15 },
    h5: { fontSize: '1.75rem', fontWeight: 600, letterSpacing: '-0.05rem', lineHeight: 1.2 },
    h6: { fontSize: '1.3125rem', fontWeight: 600, letterSpacing: '-0.03125rem', lineHeight: 1.3 },
    subtitle1: { fontSize: '1rem', fontWeight: 600, lineHeight: 1.5 },
    body1: { fontSize: '0.9375rem', lineHeight: 1.6 },
    body2: { fontSize: '0.875rem', lineHeight: 1.6 },
    caption: { fontSize: '0.75rem', lineHeight: 1.5 },
    button: { textTransform: 'none', fontSize: '0.875rem', fontWeight: 600 },
  },
  components: {
    MuiPaper: { styleOverrides: { root: { backgroundImage: 'none' } } },
    MuiButtonBase: {
      styleOverrides: {
        root: { '&:focus-visible': { outline: `2px solid ${accent}`, outlineOffset: 2 } },
      },
    },
    MuiButton: {
      defaultProps: { disableElevation: true },
      styleOverrides: {
        root: { borderRadius: 13, letterSpacing: 0, lineHeight: 1.25 },
        contained: { minHeight: 50, padding: '14px 22px' },
        outlined: { minHeight: 48, padding: '12px 20px', borderColor: line, color: text },
        text: { minHeight: 40 },
      },
    },
    MuiIconButton: { styleOverrides: { root: { color: 'inherit' } } },
    MuiTextField: { defaultProps: { variant: 'outlined', fullWidth: true } },
    MuiOutlinedInput: {
      styleOverrides: {
        root: {
          borderRadius: 14,
          backgroundColor: 'var(--input-fill)',
          '& .MuiOutlinedInput-notchedOutline, &.Mui-disabled .MuiOutlinedInput-notchedOutline': { borderColor: line },
          // The gap in the border is as wide as the label in it.
          '& .MuiOutlinedInput-notchedOutline legend': { fontSize: '0.65625rem' },
          '&:hover:not(.Mui-focused):not(.Mui-error) .MuiOutlinedInput-notchedOutline': { borderColor: on(text, 0.3) },
        },
        input: {
          // Inputs clip text that is higher than the line, and Arabic letters are high.
          padding: 'calc(18px - 0.125em) 17px',
          height: 'auto',
          fontSize: '1rem',
          lineHeight: 1.65,
          // The icon already has a margin.
          '.MuiInputAdornment-positionStart + &': { paddingInlineStart: 5 },
          '&::placeholder': { color: mutedText, fontSize: '0.8125rem', opacity: 1 },
          // Replaces the browser's background for autofilled fields with a light tint of the accent colour.
          '&:-webkit-autofill': {
            WebkitBoxShadow: '0 0 0 100px color-mix(in srgb, var(--accent) 8%, var(--input-fill)) inset',
            WebkitTextFillColor: text,
            caretColor: accent,
          },
        },
        multiline: {
          padding: '18px 17px',
          '& .MuiOutlinedInput-input': {
            padding: '0 0 4px',
            marginBottom: -4,
            lineHeight: 1.4,
          },
        },
      },
    },
    MuiSwitch: {
      styleOverrides: {
        switchBase: { '&.Mui-disabled:not(.Mui-checked)': { color: 'light-dark(#f5f5f5, #8b889b)' } },
        track: { backgroundColor: text },
      },
    },
    MuiInputAdornment: { styleOverrides: { root: { color: mutedText } } },
    MuiInputLabel: {
      styleOverrides: {
        root: {
          fontSize: '0.875rem',
          color: mutedText,
          lineHeight: 1.9,
          // Centred on the border at any text size.
          '&.MuiInputLabel-outlined.MuiInputLabel-shrink': { transform: 'translate(14px, -0.5625rem) scale(0.75)' },
        },
      },
    },
    MuiFormHelperText: { styleOverrides: { root: { fontSize: '0.75rem', lineHeight: 1.5 } } },
    MuiDialogTitle: { styleOverrides: { root: { fontSize: '1.3125rem', fontWeight: 600, letterSpacing: '-0.02rem' } } },
    MuiMenu: { styleOverrides: { paper: { backgroundColor: surface, border: `1px solid ${line}` } } },
    MuiSnackbarContent: {
      styleOverrides: { root: { backgroundColor: raisedSurface, color: text, borderRadius: 14, fontSize: '0.875rem' } },
    },
    MuiTooltip: {
      // Lets clicks through to the elements below the tooltip.
      defaultProps: { disableInteractive: true },
      styleOverrides: {
        tooltip: { backgroundColor: raisedSurface, color: text, fontSize: '0.75rem', border: `1px solid ${line}` },
      },
    },
    // Material UI would lighten the accent colour for the track, which in dark mode would be brighter than the
    // progress.
    MuiLinearProgress: { styleOverrides: { root: { backgroundColor: on(accent, 0.2) } } },
    MuiListItemIcon: { styleOverrides: { root: { color: mutedText, minWidth: '2.5rem' } } },
  },
});
