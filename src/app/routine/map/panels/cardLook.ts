/** Outline for the card of the target or team member that is selected on the map. */
export const CHOSEN_CARD = { borderColor: 'primary.main', outline: 1, outlineColor: 'primary.main' };

export const TWO_LINES = {
  display: '-webkit-box',
  WebkitLineClamp: 2,
  WebkitBoxOrient: 'vertical',
  overflow: 'hidden',
  overflowWrap: 'anywhere',
} as const;
