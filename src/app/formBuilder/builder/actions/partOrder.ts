interface OrderedItem {
  id: string;
  ordem: number;
}

/**
 * Gives each item its own `ordem`. Items with the same value are sorted by id: moving one would have no effect, and
 * copies, which get new ids, would be in another order.
 */
export function withDistinctSortOrders<Item extends { ordem: number }>(shown: readonly Item[]): Item[] {
  let last = Number.NEGATIVE_INFINITY;
  return shown.map((item) => {
    last = item.ordem > last ? item.ordem : last + 1;
    return { ...item, ordem: last };
  });
}

/** Returns the items whose `ordem` changes when one is swapped with its neighbour above (-1) or below (1). */
export function getSortOrdersAfterMove(
  siblings: readonly OrderedItem[],
  id: string,
  step: -1 | 1,
): OrderedItem[] {
  const from = siblings.findIndex((sibling) => sibling.id === id);
  const item = siblings[from];
  const neighbour = siblings[from + step];
  if (!item || !neighbour) return [];
  const distinctOrders = withDistinctSortOrders(siblings);
  return siblings
    .with(from, neighbour)
    .with(from + step, item)
    .map((sibling, index) => ({
      id: sibling.id,
      ordem: distinctOrders[index]?.ordem ?? 0,
      before: sibling.ordem,
    }))
    .filter(({ ordem, before }) => ordem !== before)
    .map(({ id, ordem }) => ({ id, ordem }));
}
