/** Creates the plain page from the content that the app shows. Runs in the app's page. */

import { CHAT_LIST, saveRows } from './plain-storage';

declare global {
  interface Window {
    copyPage: typeof copyPage;
  }
}

const LATE_STYLES = 'link[data-part]';

const outerHtml = ({ outerHTML }: Element): string => outerHTML;

const copyPage = {
  /** Stores the rows of the chat list. Returns the page without these rows, without scripts and late styles. */
  async list(): Promise<string> {
    const rows = [...document.querySelectorAll('.list-pane [role="group"]')];
    await saveRows(CHAT_LIST, rows.map(outerHtml));
    rows[0]?.parentElement?.setAttribute('data-rows', '');
    const page = document.documentElement.cloneNode(true) as HTMLElement;
    const left = page.querySelectorAll(`script, link[rel="modulepreload"], ${LATE_STYLES}, [data-rows] > *`);
    for (const element of left) element.remove();
    return `<!doctype html>${page.outerHTML}`;
  },

  /** Stores the messages of the open chat. Returns the conversation without them. */
  async chat(name: string): Promise<string> {
    await saveRows(name, [...document.querySelectorAll('[data-msg-id]')].map(outerHtml));
    const pane = document.querySelector('.main-pane')?.cloneNode(true) as HTMLElement;
    pane.querySelector('[role="log"]')?.replaceChildren();
    return pane.innerHTML;
  },

  /** The styles that the app has loaded after the list. */
  lateStyles: (): string => [...document.querySelectorAll(LATE_STYLES)].map(outerHtml).join(''),
};

window.copyPage = copyPage;
