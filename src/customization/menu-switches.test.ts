import { expect, test } from 'vitest';
import { CONTEXT_MENU_SCOPES } from '../core/menu-choices';
import type { Customization } from '../core/records/user';
import { defaultCustomization } from '../core/stores/customization';
import { arrangeContextMenuItems } from '../ui/menu/context-menu-items';
import { switchMenuItems } from './menu-switches';

/** Everything that each menu can offer, as it is shown with this block. */
const menusWith = ({ hiddenContextMenuItems }: Customization) =>
  Object.fromEntries(
    CONTEXT_MENU_SCOPES.map(({ scope, choices }) => {
      const items = choices.flatMap(({ labels }) => labels).map((label) => ({ label }));
      const shown = arrangeContextMenuItems(items, true, hiddenContextMenuItems[scope] ?? []);
      return [scope, shown.map(({ label }) => label)];
    }),
  );

const SWITCHES = CONTEXT_MENU_SCOPES.flatMap(({ scope, choices }) =>
  choices.map(({ id, labels }) => ({ scope, id, labels })),
);

test.each(SWITCHES)('$scope: $id takes its own items out of its own menu, and brings them back', (choice) => {
  const { scope, labels } = choice;
  const everything = defaultCustomization();
  const all = menusWith(everything);
  const others = SWITCHES.filter((one) => one.scope === scope && one !== choice).flatMap((one) => one.labels);

  const without = switchMenuItems(everything, scope, labels, false);
  expect(menusWith(without)).toEqual({ ...all, [scope]: others });
  expect(menusWith(switchMenuItems(without, scope, labels, true))).toEqual(all);
});

test('a switch of which a part was hidden hides the rest, each item once', () => {
  const block = { ...defaultCustomization(), hiddenContextMenuItems: { messages: ['Просмотры', 'Удалить'] } };
  const hidden = switchMenuItems(block, 'messages', ['Кто посмотрел', 'Просмотры'], false);
  expect(hidden.hiddenContextMenuItems.messages).toEqual(['Просмотры', 'Удалить', 'Кто посмотрел']);
});
