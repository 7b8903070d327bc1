/*
 * Checks switchMenuItems through the menus that result from it, and not just through the stored
 * lists. A helper renders the labels of every menu for given settings, and one test runs per
 * switch in CONTEXT_MENU_SCOPES, so a new choice there is covered without a new test.
 */
import { expect, test } from 'vitest';
import { CONTEXT_MENU_SCOPES } from '../core/menu-choices';
import type { Customization } from '../core/records/user';
import { defaultCustomization } from '../core/stores/customization';
import { arrangeContextMenuItems } from '../ui/menu/context-menu-items';
import { switchMenuItems } from './menu-switches';

/** The items of every menu with these settings. */
const menusWith = ({ hiddenContextMenuItems }: Customization) =>
  Object.fromEntries(
    CONTEXT_MENU_SCOPES.map(({ scope, choices }) => {
      // Flattens the labels of all choices into one full menu, so that hidden labels show up as
      // gaps.
      const items = choices.flatMap(({ labels }) => labels).map((label) => ({ label }));
      const shown = arrangeContextMenuItems(items, hiddenContextMenuItems[scope] ?? []);
      return [scope, shown.map(({ label }) => label)];
    }),
  );

const SWITCHES = CONTEXT_MENU_SCOPES.flatMap(({ scope, choices }) =>
  choices.map(({ id, labels }) => ({ scope, id, labels })),
);

test.each(SWITCHES)('$scope: $id hides its own items in its own menu, and shows them again', (choice) => {
  const { scope, labels } = choice;
  const everything = defaultCustomization();
  const all = menusWith(everything);
  // The choice is left out by identity, which works because the test receives the very object from
  // SWITCHES.
  const others = SWITCHES.filter((one) => one.scope === scope && one !== choice).flatMap((one) => one.labels);

  const without = switchMenuItems(everything, scope, labels, false);
  expect(menusWith(without)).toEqual({ ...all, [scope]: others });
  expect(menusWith(switchMenuItems(without, scope, labels, true))).toEqual(all);
});

test('turning off a partly hidden switch hides the rest, each item once', () => {
  // One of the two labels is hidden already. It keeps its first place and isn't repeated, and the
  // new label goes to the end.
  const block = { ...defaultCustomization(), hiddenContextMenuItems: { messages: ['Просмотры', 'Удалить'] } };
  const hidden = switchMenuItems(block, 'messages', ['Кто посмотрел', 'Просмотры'], false);
  expect(hidden.hiddenContextMenuItems.messages).toEqual(['Просмотры', 'Удалить', 'Кто посмотрел']);
});
