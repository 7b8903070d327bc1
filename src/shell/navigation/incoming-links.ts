import { exchangeSignInDeepLink } from '../../auth/sign-in-links';
import { onAppEvent } from '../../core/events';
import { hashOf } from '../../core/text/hash';
import { startBurstPoll } from '../../core/burst-poll';
import { getLaunchUrl, onUrlOpen } from '../../platform/browser/app-state';
import { readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import { consumeNativePendingDeepLink } from '../../platform/phone/pending-items';
import { uncoverPanes } from '../../ui/layers/uncover-panes';
import { whenSignedIn } from '../shell-state';
import { handleLink } from './handle-link';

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

/**
 * The phone keeps the link that started the app, so it comes again after a reload of the page, and after the phone has
 * ended the app. When the user opens the same link again, it also comes as a pending one.
 */
async function openLaunchLink(): Promise<void> {
  const url = await getLaunchUrl().catch(() => null); // A failure means that there was no link.
  if (!url) return;
  // The link itself may hold a sign-in.
  const mark = String(hashOf(url));
  if (readLocalValue(LAST_LAUNCH_KEY) === mark) return;
  whenSignedIn(() => {
    storeLocalValue(LAST_LAUNCH_KEY, mark);
    void handleLink(url);
  });
}
