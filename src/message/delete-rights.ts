import type { DeleteScope } from '../core/api/message-deletion';
import { type ChatRights, mayPin } from '../core/records/chat-rights';
import type { Message } from '../core/records/message';

/** For whom the user may delete a message. Users who may pin for everybody may also delete for everybody. */
export const deleteScopeFor = ({ from }: Message, chat: ChatRights): DeleteScope =>
  from === 'me' || mayPin(chat) ? 'all' : 'me';

/** Comments of others under a post cannot be deleted, not even by the channel's owner. */
export const isForeignComment = ({ from, parentMessageId }: Message, { kind }: ChatRights): boolean =>
  kind === 'channel' && Boolean(parentMessageId) && from !== 'me';
