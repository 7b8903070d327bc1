/**
 * Whether a moment is less than so long ago. Devices set their clocks right while the app runs: a moment that lies in
 * the future would else count as recent until then.
 */
export function isRecent(at: number, forMs: number): boolean {
  const age = Date.now() - at;
  return age >= 0 && age < forMs;
}
