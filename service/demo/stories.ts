/*
 * Publishes the demo's stories from a fixed table. For each entry tellStories stores the file, if
 * there is one, in the author's name and adds a story with its address, viewers and time. Logins
 * become ids through the stage's people, and times come from its clock, so the stories stay within
 * the current day.
 */
import { addStory, type StoryRow } from '../feed/stories.ts';
import { mediaUrl, storeMedia } from '../media/media-store.ts';
import { filePath } from './attachments.ts';
import type { People } from './people.ts';
import type { Stage } from './stage.ts';

type Told = [
  by: keyof People,
  minutesAgo: number,
  caption: string,
  file?: string,
  more?: Partial<Pick<StoryRow, 'visibility'>> & { seenBy?: (keyof People)[] },
];

/**
 * Runs from the oldest to the newest. Stories are added in this order, so a new entry belongs
 * where its minutes fit.
 */
const TOLD: Told[] = [
  ['timur', 400, 'Репетиция в восемь. Соседи предупреждены, беруши на вахте.', undefined, { visibility: 'public' }],
  ['anna', 330, 'Пристань проснулась раньше меня', 'photos/pines.jpg', { seenBy: ['olshansky'] }],
  ['anna', 320, '', 'videos/sea.webm', { seenBy: ['olshansky'] }],
  ['olshansky', 260, 'Ясень сохнет, я жду', 'photos/wood.webp', { seenBy: ['anna', 'marina'] }],
  ['marina', 210, 'Три фасада, один правильный', 'photos/dacha.webp', { seenBy: ['olshansky'] }],
  [
    'dasha',
    150,
    'Первый вечер на озере. Лодку дал сосед, вёсла нашли сами, а удочку забыли дома. Папа говорит, что рыба всё ' +
      'равно ушла к другому берегу, но я видела круги у самой воды, и они были очень довольные. Завтра пробуем ещё раз.',
    'photos/lake.webp',
    { seenBy: ['olshansky'] },
  ],
  ['dasha', 120, 'Комаров меньше, чем обещали', 'photos/forest.webp'],
  ['dasha', 118, 'Кто не умеет рисовать, приходите в среду.\nКисти дам, страх оставьте в раздевалке 🎨'],
];

/** Today's stories. */
export async function tellStories({ service, people, clock }: Stage): Promise<void> {
  // An entry may end after the caption. It is then a text story for friends that nobody has seen.
  for (const [by, minutesAgo, caption, file, { visibility = 'friends', seenBy = [] } = {}] of TOLD) {
    const userId = people[by].id;
    const name = file?.split('/').at(-1) ?? '';
    // Without a file this stays undefined, and the story gets no media address.
    const stored = file && (await storeMedia(service, { copy: filePath(file) }, { ownerId: userId, name }));
    addStory(service, {
      userId,
      kind: kindOf(file),
      caption,
      mediaUrl: stored ? mediaUrl(stored) : null,
      visibility,
      seenBy: seenBy.map((login) => people[login].id),
      createdAt: clock.today(minutesAgo),
    });
  }
}

/**
 * The folder decides, not the extension: 'videos/sea.webm' is a video, any file outside that
 * folder is a photo, and no file means text.
 */
function kindOf(file: string | undefined): StoryRow['kind'] {
  if (!file) return 'text';
  return file.startsWith('videos/') ? 'video' : 'photo';
}
