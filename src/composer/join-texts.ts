/**
 * Joins the texts that two devices have written for the same message, so that neither is lost. A line that the other
 * device has only continued appears once.
 */
export function joinTexts(theirs: string, own: string): string {
  if (holds(own, theirs)) return own;
  if (holds(theirs, own)) return theirs;
  const missing = theirs.split('\n').filter((line) => !holds(own, line));
  return [...missing, own].join('\n');
}

/** Whether all lines of a part stand in the text, where they may go on. */
function holds(text: string, part: string): boolean {
  const lines = text.split('\n');
  return part.split('\n').every((line) => lines.some((one) => one.startsWith(line.trimEnd())));
}
