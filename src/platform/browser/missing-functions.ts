type List = unknown[];
type Compare = (one: unknown, other: unknown) => number;

const LIST_FUNCTIONS = {
  toReversed(this: List) {
    return [...this].reverse();
  },
  toSorted(this: List, compare?: Compare) {
    return [...this].sort(compare);
  },
  toSpliced(this: List, ...change: [number, number]) {
    const copy = [...this];
    copy.splice(...change);
    return copy;
  },
  with(this: List, index: number, value: unknown) {
    const copy = [...this];
    copy.splice(index, 1, value);
    return copy;
  },
};

/** Adds what the browsers of early 2023 lack, although the compiler takes it for given. */
export function addMissingFunctions(): void {
  URL.canParse ??= (address, base) => {
    try {
      return Boolean(new URL(address, base));
    } catch {
      return false;
    }
  };
  for (const [name, value] of Object.entries(LIST_FUNCTIONS)) {
    // Loops over the keys of a list must not find them.
    if (!(name in Array.prototype)) Object.defineProperty(Array.prototype, name, { value, writable: true });
  }
}
