/*
 * Renders the header to static markup for three forward sources and looks for a button. A person
 * is pressable by id and a bot by username, while a bot with only an id gets plain text.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import type { ForwardInfo, Message } from '../../core/records/message';
import { BubbleHeader } from './BubbleHeader';

test.each([
  ['a person', { id: '5', type: 'user' }, true],
  ['a bot', { id: '5', type: 'bot', username: 'pogoda' }, true],
  ['a deleted bot, whose number a person may have', { id: '5', type: 'bot' }, false],
] as const)('whether the name above a forwarded message can be pressed: %s', (_case, source, isButton) => {
  const forwardFrom: ForwardInfo = { name: 'Погода', ...source };
  const html = renderToStaticMarkup(<BubbleHeader msg={{ id: '1', forwardFrom } as Message} hasAuthor={false} />);
  expect(html.includes('<button')).toBe(isButton);
});
