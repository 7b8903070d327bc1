import type { Poll, PollOptionId } from '../../core/records/message';

/** The expected poll after the user's vote. A vote for a chosen option takes that choice back. */
export function withVote(poll: Poll, optionId: PollOptionId): Poll {
  const { myOptionIds } = poll;
  const kept = poll.multiple ? myOptionIds : [];
  const nextIds = myOptionIds.includes(optionId) ? myOptionIds.filter((id) => id !== optionId) : [...kept, optionId];
  return {
    ...poll,
    myOptionIds: nextIds,
    options: poll.options.map((option) => {
      const change = Number(nextIds.includes(option.id)) - Number(myOptionIds.includes(option.id));
      return change === 0 ? option : { ...option, votes: Math.max(0, option.votes + change) };
    }),
  };
}

/** The share of the votes, rounded to whole percent. */
export const percentOf = (votes: number, total: number): number => (total > 0 ? Math.round((votes * 100) / total) : 0);
