/** A short number for a text, always the same (FNV-1a). `characters` may be split by code points or by UTF-16 units. */
export function hashOf(characters: Iterable<string>): number {
  let hash = 2_166_136_261;
  for (const character of characters) hash = Math.imul(hash ^ (character.codePointAt(0) ?? 0), 16_777_619);
  return hash >>> 0;
}
