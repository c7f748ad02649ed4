/** For buttons that help people without a mouse or without sight, and would be in the way of everybody else. */
export const shownWhileFocused = {
  zIndex: 'tooltip',
  top: 8,
  left: 8,
  '&:not(:focus)': { transform: 'translateY(-200%)' },
};
