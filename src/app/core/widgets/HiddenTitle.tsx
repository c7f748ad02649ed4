import { Typography } from '@mui/material';

/** Names the screen to those who hear it read, where a phone has no room for a title. */
export function HiddenTitle({ children }: { children: string }) {
  return (
    <Typography component="h1" sx={HEARD_ONLY}>
      {children}
    </Typography>
  );
}

const HEARD_ONLY = {
  position: 'absolute',
  width: '1px',
  height: '1px',
  overflow: 'hidden',
  whiteSpace: 'nowrap',
  clipPath: 'inset(50%)',
};
