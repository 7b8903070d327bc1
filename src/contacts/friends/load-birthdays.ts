/*
 * Loads the friends' birthdays and keeps each answer for the next start of the query. The preload
 * and the birthdays hook share loadBirthdays and one query key, so both work on the same cached
 * answer.
 */
import { keepAnswerAs } from '../../core/api/kept-answer';
import { ownKey, queryClient } from '../../core/api/query-client';
import { planBanner } from '../../ui/layers/banner-plan';
import { planBirthdays } from './birthdays';
import { friendsApi, readFriendBirthdays } from './friends-api';

const kept = keepAnswerAs('chat:birthdays:list');

/** Asks for the birthdays before their banner has loaded. */
export async function preloadBirthdays(): Promise<void> {
  const { birthdays } = await queryClient.fetchQuery({ queryKey: ownKey('friends-birthdays'), queryFn: loadBirthdays });
  planBanner('birthdays', planBirthdays(birthdays, new Date(), 0));
}

export async function loadBirthdays() {
  const answer = await friendsApi.getFriendBirthdays();
  // Reached only after a successful request, so a failure leaves the earlier answer in place.
  kept.keep(answer);
  return answer;
}

export function readKeptBirthdays() {
  const answer = kept.read();
  return answer ? readFriendBirthdays(answer) : undefined;
}
