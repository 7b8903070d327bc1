/** The lists that everybody has, as the folders page offers them. */

export interface BuiltInFolder {
  id: string;
  /** What older settings call it. */
  formerId?: string;
  label: string;
  /** The section whose chats it shows. */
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

/** What this page takes for hidden until the user has decided. The chat list shows "Системные" until then. */
export const DEFAULT_HIDDEN_FOLDER_IDS: readonly string[] = ['system', 'personal', 'channels', 'groups', 'bots'];
