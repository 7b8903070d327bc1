import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import type { Message } from '../../core/records/message';
import { LocationMessage } from '../../location/LocationMessage';
import { ContactCard } from '../bodies/ContactCard';
import { ReactionsRow } from './ReactionsRow';

const words = 'Обычные слова. '.repeat(5000);
const phone = '9'.repeat(5000);
const reactions = Array.from({ length: 3000 }, (_, index) => ({ reaction: `👍${index}`, count: 1, userIds: [] }));

test.each([
  ['contact', { contact: { name: words, phone } }, ContactCard],
  ['place', { location: { lat: 1, lng: 2, title: words, address: words } }, LocationMessage],
  ['row of reactions', { reactions }, ReactionsRow],
])('a %s stays short, whatever its sender has written', (_, fields, Part) => {
  const msg = { id: '5', text: '', ...fields } as unknown as Message;
  expect(renderToStaticMarkup(<Part msg={msg} />).length).toBeLessThan(50_000);
});
