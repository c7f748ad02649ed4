import { alpha, styled } from '@mui/material/styles';
import type { ComponentProps, ReactNode } from 'react';

/**
 * Radio button or check box that can be pressed anywhere on its label. A plain browser input, as a form can have
 * thousands.
 */
export function OptionTile({ label, ...input }: ComponentProps<'input'> & { label: ReactNode }) {
  return (
    <Tile>
      <input {...input} />
      <span>{label}</span>
    </Tile>
  );
}

const Tile = styled('label')(({ theme: { palette, shape } }) => ({
  display: 'flex',
  alignItems: 'center',
  flex: 1,
  gap: 12,
  minHeight: 48,
  padding: '10px 14px',
  border: `1px solid ${palette.grey[400]}`,
  borderRadius: shape.borderRadius,
  overflowWrap: 'anywhere',
  cursor: 'pointer',
  '& input': { width: 22, height: 22, margin: 0, flexShrink: 0, accentColor: palette.primary.main },
  '&:has(:checked)': {
    borderColor: palette.primary.main,
    boxShadow: `inset 0 0 0 1px ${palette.primary.main}`,
    backgroundColor: alpha(palette.primary.main, 0.06),
  },
  '&:has(:disabled)': { cursor: 'default', color: palette.text.secondary },
}));
