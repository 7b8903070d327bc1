import type { BrowserContext, Page } from '@playwright/test';

interface TabNotification {
  title: string;
  body: string;
  isSilent: boolean;
  isOpen: boolean;
}

interface Tab {
  isInBack: boolean;
  notifications: (TabNotification & EventTarget)[];
}

/**
 * Replaces notifications and the focus state in the pages of a browser. Without this, every page counts as being in
 * front.
 */
export async function standInForDesktop(context: BrowserContext): Promise<void> {
  await context.addInitScript(() => {
    const tab = window as unknown as Tab;
    Object.assign(tab, { isInBack: false, notifications: [] });
    document.hasFocus = () => !tab.isInBack;
    class Shown extends EventTarget {
      static readonly permission = 'granted';
      static readonly requestPermission = async () => 'granted';
      readonly body: string;
      readonly isSilent: boolean;
      isOpen = true;
      constructor(
        readonly title: string,
        options: NotificationOptions,
      ) {
        super();
        this.body = options.body ?? '';
        this.isSilent = options.silent === true;
        tab.notifications.push(this);
      }
      close() {
        if (!this.isOpen) return;
        this.isOpen = false;
        this.dispatchEvent(new Event('close'));
      }
    }
    Object.assign(window, { Notification: Shown });
  });
}

/** Marks a page as being in the background or in front. */
export const putInBack = (page: Page, isInBack = true): Promise<void> =>
  page.evaluate((isBack) => {
    (window as unknown as Tab).isInBack = isBack;
    window.dispatchEvent(new Event(isBack ? 'blur' : 'focus'));
  }, isInBack);

/** The notifications of the page itself, oldest first. */
export const notificationsOf = (page: Page): Promise<TabNotification[]> =>
  page.evaluate(() =>
    (window as unknown as Tab).notifications.map(({ title, body, isSilent, isOpen }) => ({
      title,
      body,
      isSilent,
      isOpen,
    })),
  );

export const clickNotification = (page: Page): Promise<void> =>
  page.evaluate(() => void (window as unknown as Tab).notifications.at(-1)?.dispatchEvent(new Event('click')));
