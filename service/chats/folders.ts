/*
 * Reads and changes the list of chat folders kept in a user's settings. Each change builds a new
 * list from foldersOf and passes it to save, which replaces the stored list and sends the full new
 * list to the user, with the origin of the request as the exception.
 */
import { badRequest, notFound } from '../http/api-error.ts';
import { isRecord, readIds, readText, requireText } from '../http/read.ts';
import type { Call, Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';

const MAX_NAME = 64;
const MAX_FOLDERS = 100;

/**
 * The values are unknown because they come from free-form settings. Code that uses a field must
 * check or convert it first.
 */
type Folder = Record<string, unknown>;

/** The folders of the chat list. They are stored in the user's settings. */
export function registerFolders(service: Service): void {
  const save = ({ user, origin }: Call, folders: Folder[]) => {
    user.settings.chatFolders = folders;
    service.hub.emit(user.id, 'folders:update', { folders }, origin);
    return { folders };
  };

  service.route('GET /folders', ({ user }) => ({ folders: foldersOf(user) }));

  service.route('POST /folders', (call) => {
    const folders = foldersOf(call.user);
    if (folders.length >= MAX_FOLDERS) throw badRequest('Папок уже слишком много');
    const name = requireText(call.body.name, 'Введите название папки', MAX_NAME);
    // The number is taken after the name has passed its check, so a refused request does not use
    // one up. The number 7 gives "folder-7".
    const id = `folder-${service.state.nextId('folder')}`;
    return save(call, [
      ...folders,
      { id, name, filters: {}, pinned: [], autoArchive: false, categories: [], chatIds: [] },
    ]);
  });

  service.route('PATCH /folders/:folderId', (call) => {
    const { user, params, body } = call;
    const folder = foldersOf(user).find((one) => String(one.id) === params.folderId);
    if (!folder) throw notFound('Папка не найдена');
    const name = readText(body.name, MAX_NAME);
    // An empty name or a chatIds value that is not an array keeps the old value, while an empty
    // array empties the folder. Other fields in the request are ignored.
    const changed = {
      ...folder,
      ...(name && { name }),
      ...(Array.isArray(body.chatIds) && { chatIds: readIds(body.chatIds) }),
    };
    // foldersOf returns a new array on each call but with the same folder objects, so the
    // comparison by identity still finds the folder from above.
    return save(
      call,
      foldersOf(user).map((one) => (one === folder ? changed : one)),
    );
  });

  // An unknown id is not an error: the list is saved and sent with the same folders.
  service.route('DELETE /folders/:folderId', (call) =>
    save(
      call,
      foldersOf(call.user).filter((folder) => String(folder.id) !== call.params.folderId),
    ),
  );
}

/**
 * Entries that are not records are hidden from all routes, and the next save removes them from the
 * settings.
 */
const foldersOf = ({ settings }: UserRow): Folder[] =>
  Array.isArray(settings.chatFolders) ? settings.chatFolders.filter(isRecord) : [];
