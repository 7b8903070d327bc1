import { isAndroidApp } from './app-kind';
import { loadShellPlugins } from './shell';

/** What the widgets on the phone's home screen show. */
export interface WidgetFeed {
  /** Id of the signed-in user; empty when nobody is. */
  owner: string;
  chats: { id: string; title: string; unread: number; pinned: boolean; lastMessageId: string }[];
  notes: { id: string; title: string; reminderAt: string }[];
}

export async function updateNativeWidgets(feed: WidgetFeed): Promise<void> {
  if (!isAndroidApp()) return;
  const { HomeWidgets } = await loadShellPlugins();
  await HomeWidgets.update(feed);
}
