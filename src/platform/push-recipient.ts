/** The fields of a push that can name the account it is for. The first one that is not empty counts. */
export const RECIPIENT_FIELDS = [
  'recipientUserId',
  'recipient_user_id',
  'accountUserId',
  'account_user_id',
  'toUserId',
  'to_user_id',
] as const;
