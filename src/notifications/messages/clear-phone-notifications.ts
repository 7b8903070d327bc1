import { isNativeApp } from '../../platform/app-kind';
import { getDeliveredNativePushes, removeDeliveredNativePushes } from '../../platform/phone/push';
import { isForOtherAccount } from '../push-audience';
import { pushText } from '../push-content/push-data';

/**
 * Removes the user's notifications of a chat from the phone's screen. Another account of the phone may be in the same
 * chat; its notifications stay.
 */
export async function clearDeliveredChatNotifications(chatId: string): Promise<void> {
  if (!isNativeApp()) return;
  try {
    const shown = (await getDeliveredNativePushes()).filter(
      ({ data = {}, tag }) =>
        (pushText(data, 'chatId') === chatId || tag === `chat:${chatId}`) && !isForOtherAccount(data),
    );
    if (shown.length > 0) await removeDeliveredNativePushes(shown);
  } catch {
    // The notifications stay until the user swipes them away.
  }
}
