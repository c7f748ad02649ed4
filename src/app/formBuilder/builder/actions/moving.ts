interface Placed {
  id: string;
  ordem: number;
}

/**
 * The new orders when an item changes places with the neighbour above (-1) or below (1). Those of the two are enough,
 * unless several had the same: then they would stand as before.
 */
export function ordersAfterMove(siblings: readonly Placed[], id: string, step: -1 | 1): Placed[] {
  const from = siblings.findIndex((sibling) => sibling.id === id);
  const item = siblings[from];
  const neighbour = siblings[from + step];
  if (!item || !neighbour) return [];
  let last = Number.NEGATIVE_INFINITY;
  const orders = siblings.map(({ ordem }) => {
    last = ordem > last ? ordem : last + 1;
    return last;
  });
  return siblings
    .with(from, neighbour)
    .with(from + step, item)
    .map((sibling, place) => ({ id: sibling.id, ordem: orders[place] ?? 0, before: sibling.ordem }))
    .filter(({ ordem, before }) => ordem !== before)
    .map(({ id, ordem }) => ({ id, ordem }));
}
