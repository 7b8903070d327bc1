/**
 * The last answer to a question, kept on this device. With it the next visit shows at once what would otherwise appear
 * late and push everything below it down.
 */

import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import { getSignedInUserId } from '../stores/signed-in-user';
import { asRecord } from '../text/values';

interface KeptAnswer {
  keep: (answer: unknown) => void;
  /** Undefined if there is none for the signed-in user. The caller must check its fields. */
  read: () => unknown;
}

export function keepAnswerAs(key: string): KeptAnswer {
  return {
    keep: (answer) => void storeLocalValue(key, JSON.stringify({ userId: getSignedInUserId(), answer })),
    read: () => {
      const { userId, answer } = asRecord(readLocalJson(key));
      return userId && userId === getSignedInUserId() ? answer : undefined;
    },
  };
}
