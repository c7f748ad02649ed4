/** Hides a button until it gets the focus: it only helps users of a keyboard or screen reader. */
export const shownWhileFocused = {
  zIndex: 'tooltip',
  top: 8,
  left: 8,
  '&:not(:focus)': { transform: 'translateY(-200%)' },
};
