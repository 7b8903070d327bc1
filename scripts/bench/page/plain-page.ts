/**
 * Shows how fast a page without a framework is. Reads the app's own rows from the device's storage and shows them with
 * the app's styles.
 */

import { CHAT_LIST, loadRows } from './plain-storage';

const list = document.querySelector('[data-rows]') as HTMLElement;
const pane = document.querySelector('.main-pane') as HTMLElement;
const [conversation, lateStyles] = document.querySelectorAll('template') as unknown as HTMLTemplateElement[];

void loadRows(CHAT_LIST).then((rows) => {
  list.innerHTML = rows;
  // The app also loads them after the list.
  requestIdleCallback(() => document.head.append(lateStyles?.content ?? ''));
});

list.addEventListener('pointerdown', async ({ target }) => {
  const row = (target as Element).closest('[role="group"]');
  if (!row) return;
  const messages = await loadRows(row.ariaLabel ?? '');
  const opened = conversation?.content.cloneNode(true) as DocumentFragment;
  const log = opened.querySelector('[role="log"]');
  if (log) log.innerHTML = `<section>${messages}</section>`;
  pane.replaceChildren(opened);
});

pane.addEventListener('keydown', (event) => {
  const field = event.target as HTMLTextAreaElement;
  if (event.key !== 'Enter') return;
  event.preventDefault();
  const messages = pane.querySelectorAll('[data-msg-id]');
  const message = messages[messages.length - 1]?.cloneNode(true) as HTMLElement;
  const text = message.querySelector('[data-selectable-text]');
  if (text) text.textContent = field.value;
  messages[0]?.parentElement?.append(message);
  field.value = '';
});
