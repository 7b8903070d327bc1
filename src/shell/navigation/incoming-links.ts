import { exchangeSignInDeepLink } from '../../auth/sign-in-links';
import { onAppEvent } from '../../core/events';
import { startBurstPoll } from '../../core/burst-poll';
import { getLaunchUrl, onUrlOpen } from '../../platform/app-state';
import { readTabValue, storeTabValue } from '../../platform/local-storage';
import { consumeNativePendingDeepLink } from '../../platform/pending-items';
import { whenSignedIn } from '../shell-state';
import { handleLink } from './handle-link';
import { uncoverPanes } from './uncover-panes';

const LAST_LAUNCH_KEY = 'chat:last-launch-link';

/** Opens the links that the phone passes to the app. Returns a function that stops this. */
export function watchIncomingLinks(): () => void {
  void openLaunchLink();
  const stops = [
    onAppEvent('chatDeepLink', ({ url }) => void openLink(url)),
    onUrlOpen((url) => void openLink(url)),
    startBurstPoll(async () => {
      const pending = await consumeNativePendingDeepLink();
      if (pending) await openLink(pending.url);
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** A link with a sign-in works at once. All others wait until a user is signed in. */
async function openLink(url: string): Promise<void> {
  if (await exchangeSignInDeepLink(url)) return;
  whenSignedIn(() => void openAbove(url));
}

async function openAbove(url: string): Promise<void> {
  if (await uncoverPanes()) await handleLink(url);
}

/** The phone keeps the link that started the app, so it comes again after a reload of the page. */
async function openLaunchLink(): Promise<void> {
  const url = await getLaunchUrl().catch(() => null); // A failure means that there was no link.
  if (!url || readTabValue(LAST_LAUNCH_KEY) === url) return;
  whenSignedIn(() => {
    storeTabValue(LAST_LAUNCH_KEY, url);
    void handleLink(url);
  });
}
