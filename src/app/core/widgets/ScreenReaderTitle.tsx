import { Typography } from '@mui/material';

/** Title for screen readers only, on phones without space for a visible one. */
export function ScreenReaderTitle({ children }: { children: string }) {
  return (
    <Typography component="h1" sx={VISUALLY_HIDDEN}>
      {children}
    </Typography>
  );
}

const VISUALLY_HIDDEN = {
  position: 'absolute',
  width: '1px',
  height: '1px',
  overflow: 'hidden',
  whiteSpace: 'nowrap',
  clipPath: 'inset(50%)',
};
