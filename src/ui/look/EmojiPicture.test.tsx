/*
 * Renders both emoji components for each PNG of the installed picture set and compares the file
 * name in their markup with the real one.
 */
import { readdirSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { EmojiImage } from './EmojiImage';
import { EmojiPicture, unifiedToNative } from './EmojiPicture';

const SET = createRequire(import.meta.url).resolve('emoji-datasource-google/package.json');

test('every emoji finds its picture, also without the character for the coloured form', () => {
  const files = readdirSync(join(dirname(SET), 'img/google/64')).filter((name) => name.endsWith('.png'));
  const asked = files.map((file) => {
    const code = file.replace('.png', '');
    // For 2764-fe0f.png this leaves only U+2764, so the component must add the mark again.
    const typed = unifiedToNative(code).replaceAll('\ufe0f', '');
    return [
      pictureIn(renderToStaticMarkup(<EmojiPicture emoji={typed} />)),
      pictureIn(renderToStaticMarkup(<EmojiImage unified={code.toUpperCase()} />)),
    ];
  });
  // Static markup has no load errors, so only the first address tried counts.
  expect(asked).toEqual(files.map((file) => [file, file]));
});

const pictureIn = (markup: string) => /[\da-f-]+\.png/.exec(markup)?.[0];
