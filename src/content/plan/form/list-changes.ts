/** The list with one item changed. */
export function changeAt<Item>(list: readonly Item[], place: number, fields: Partial<Item>): Item[] {
  return list.map((item, index) => (index === place ? { ...item, ...fields } : item));
}

export function removeAt<Item>(list: readonly Item[], place: number): Item[] {
  return list.filter((_, index) => index !== place);
}

/** Swaps an item with its neighbour. At either end of the list nothing moves. */
export function moveAt<Item>(list: readonly Item[], place: number, step: -1 | 1): Item[] {
  const [item, neighbour] = [list[place], list[place + step]];
  if (item === undefined || neighbour === undefined) return [...list];
  return list.map((other, index) => {
    if (index === place) return neighbour;
    return index === place + step ? item : other;
  });
}
