/** What the cards of the form, its sections and questions have in common. */
import { styled } from '@mui/material/styles';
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

export const chosenCard = (isSelected: boolean) =>
  isSelected ? { borderColor: 'primary.main', outline: 1, outlineColor: 'primary.main', boxShadow: 4 } : {};
