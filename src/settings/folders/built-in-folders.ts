/** The chat lists that every user has, for the folders page. */

interface BuiltInFolder {
  id: string;
  /** The id in older settings. */
  formerId?: string;
  label: string;
  /** The section whose chats the list shows. */
  section: string;
}

export const BUILT_IN_FOLDERS: readonly BuiltInFolder[] = [
  { id: 'all', label: 'Все чаты', section: 'all' },
  { id: 'system', label: 'Системные', section: 'system' },
  { id: 'direct', formerId: 'personal', label: 'Чаты', section: 'personal' },
  { id: 'channels', label: 'Каналы', section: 'channels' },
  { id: 'groups', label: 'Группы', section: 'groups' },
  { id: 'bots', label: 'Боты', section: 'bots' },
];
