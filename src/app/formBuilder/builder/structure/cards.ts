/** Shared by the cards of the form, its sections and its questions. */
import { styled, type Theme } from '@mui/material/styles';
import type { BuilderItem } from '../builderItems';

export const cardElementId = ({ kind, id }: BuilderItem) => `builder-${kind}-${id}`;

/** Lets the keyboard select a card. The mouse can click anywhere on it. */
export const NameButton = styled('button')({
  padding: 0,
  border: 0,
  background: 'none',
  font: 'inherit',
  color: 'inherit',
  textAlign: 'left',
  overflowWrap: 'anywhere',
  cursor: 'pointer',
});

/**
 * A CSS variable, so that selecting a card doesn't re-render its content, which would be slow with hundreds of cards.
 */
export const CARD_ACCENT_COLOR = 'var(--chosen)';

export const cardFrameStyle = (isSelected: boolean) => (theme: Theme) => ({
  '--chosen': isSelected ? theme.palette.primary.main : theme.palette.action.active,
  ...(isSelected && {
    borderColor: theme.palette.primary.main,
    outline: `1px solid ${theme.palette.primary.main}`,
    boxShadow: theme.shadows[4],
  }),
});
