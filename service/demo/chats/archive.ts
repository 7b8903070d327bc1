/*
 * Fills one group with pictures, videos, sounds and a plain file in different formats, including
 * generated large files and a damaged picture. All messages fall on the same day, twelve days
 * back, and are said in order of time. The local helpers add that day and wrap the attachments, so
 * a line only gives sender, time, text and files.
 */
import { broken, made, photo, stored } from '../attachments.ts';
import { hourOfSound, hugePicture } from '../large-files.ts';
import type { Stage } from '../stage.ts';

/** A group with files in every possible format, including unusual ones. */
export function playArchive(stage: Stage): void {
  const { clock, people } = stage;
  const { anna, olshansky: lev, gleb, olga, igor } = people;
  const archive = stage.open({
    type: 'group',
    title: 'Снято и записано',
    description: 'Складываем всё, что жалко потерять',
    members: [anna, lev, gleb, olga, igor],
  });
  // All arguments after the text end up in one message, so the first call below sends three
  // pictures together.
  const say = (who: typeof anna, time: string, body: string, ...attach: Parameters<typeof show>) =>
    archive.say(who, clock.day(12, time), body, show(...attach));
  const show = (...attach: ReturnType<typeof photo>[]) => ({ attach });

  say(
    anna,
    '10:02',
    'Берег, сосны и марка с котом',
    stored('photos/shore.jpg', 'Берег на закате.jpg', 'photo'),
    stored('photos/pines.jpg', 'Сосны.jpg', 'photo'),
    stored('photos/stamp.png', 'Марка.png', 'photo'),
  );
  // hugePicture is passed without calling it, so the picture is made only when the attachment is
  // created.
  say(anna, '10:05', 'Самый большой снимок, 40 мегапикселей', made(hugePicture, 'Холмы на рассвете.png', 'photo'));
  say(olga, '10:20', 'Волны двигаются!', stored('photos/waves.gif', 'Волны.gif', 'photo'));
  say(gleb, '11:00', 'Паром «Ласточка» снова ходит', stored('videos/ferry.mp4', 'Паром.mp4', 'video'));
  say(gleb, '11:04', '', stored('videos/trail.mp4', 'Тропа через лес.mp4', 'video'));
  say(
    igor,
    '12:30',
    'Музыка для мастерской. Вторая на целый час',
    stored('sounds/tune.mp3', 'Утро на пристани.mp3', 'music'),
    made(hourOfSound, 'Час на пристани.mp3', 'music'),
  );
  // The kind is given by hand and does not follow from the extension: this .webp goes in as a
  // file, not as a photo.
  say(igor, '12:34', 'Образцы без сжатия', stored('photos/wood.webp', 'Образцы шпона для стенда.webp', 'file'));
  say(olga, '12:41', '', stored('sounds/note.webm', 'Голосовое сообщение.webm', 'voice'));
  say(anna, '13:10', 'Эту плёнку, кажется, засветили', broken('Засвеченный кадр.jpg', 'photo'));
  // Takes the same shore.jpg as the first message, so only the name and the pace differ.
  say(
    gleb,
    '13:32',
    'А этот снимок идёт с дальнего кордона, связь там никакая',
    stored('photos/shore.jpg', 'С дальнего кордона.jpg', 'photo', { pace: 6000 }),
  );
}
