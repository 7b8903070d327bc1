import type { DeleteScope } from '../core/api/message-deletion';
import { type ChatRights, mayPin } from '../core/records/chat-rights';
import type { Message } from '../core/records/message';

/** For whom the user may delete a message. Who may pin for the others may delete for them too. */
export const deleteScopeFor = ({ from }: Message, chat: ChatRights): DeleteScope =>
  from === 'me' || mayPin(chat) ? 'all' : 'me';

/** What others write under a post stays, whoever runs the channel. */
export const isForeignComment = ({ from, parentMessageId }: Message, { kind }: ChatRights): boolean =>
  kind === 'channel' && Boolean(parentMessageId) && from !== 'me';
