/** The Russian form of a noun after a count: 1 чат, 2 чата, 5 чатов. */
export function pluralRu(count: number, one: string, few: string, many: string): string {
  const n = Math.abs(count);
  const lastDigit = n % 10;
  const lastTwo = n % 100;
  if (lastDigit === 1 && lastTwo !== 11) return one;
  if (lastDigit >= 2 && lastDigit <= 4 && (lastTwo < 12 || lastTwo > 14)) return few;
  return many;
}
