/** What the cards of the form, its sections and questions have in common. */
import { styled, type Theme } from '@mui/material/styles';
import type { BuilderItem } from '../builderItems';

export const cardId = ({ kind, id }: BuilderItem) => `builder-${kind}-${id}`;

/** The whole card is chosen by a click; by its name it is chosen with the keyboard, too. */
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
 * Choosing a card draws its frame anew and nothing within it, or it would take too long with hundreds of them. What
 * takes part in it there has this colour.
 */
export const CHOSEN = 'var(--chosen)';

export const cardFrame = (isSelected: boolean) => (theme: Theme) => ({
  '--chosen': isSelected ? theme.palette.primary.main : theme.palette.action.active,
  ...(isSelected && {
    borderColor: theme.palette.primary.main,
    outline: `1px solid ${theme.palette.primary.main}`,
    boxShadow: theme.shadows[4],
  }),
});
