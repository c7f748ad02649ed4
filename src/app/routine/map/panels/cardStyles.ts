/** Outline for the card of the target or team member that is selected on the map. */
export const SELECTED_CARD_STYLE = { borderColor: 'primary.main', outline: 1, outlineColor: 'primary.main' };

export const TWO_LINE_CLAMP = {
  display: '-webkit-box',
  WebkitLineClamp: 2,
  WebkitBoxOrient: 'vertical',
  overflow: 'hidden',
  overflowWrap: 'anywhere',
} as const;
