import type { PollRow } from './poll-rows.ts';

/** A poll with the votes of the viewer. */
export function pollFor(viewerId: number | undefined, { options, ...poll }: PollRow) {
  const mine = options.filter((option) => viewerId !== undefined && option.voterIds.includes(viewerId));
  return {
    ...poll,
    myOptionIds: mine.map((option) => option.id),
    options: options.map(({ id, text, voterIds }) => ({ id, text, votes: voterIds.length })),
  };
}
