import { isAndroidApp } from '../app-kind';
import { loadShellPlugins } from './shell';

/** The content of the widgets on the phone's home screen. */
export interface WidgetFeed {
  /** The id of the signed-in user. Empty if nobody is signed in. */
  owner: string;
  chats: { id: string; title: string; unread: number; pinned: boolean; lastMessageId: string }[];
  notes: { id: string; title: string; reminderAt: string }[];
}

export async function updateNativeWidgets(feed: WidgetFeed): Promise<void> {
  if (!isAndroidApp()) return;
  const { HomeWidgets } = await loadShellPlugins();
  await HomeWidgets.update(feed);
}
