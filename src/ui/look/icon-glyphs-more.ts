/** The icons that the first screen does not need. Files that show many of them import this one. */

import { useGlyphs } from './icon-glyphs';
import { CHAT_GLYPHS } from './icon-glyphs-chat';
import { MEDIA_GLYPHS } from './icon-glyphs-media';
import { SYSTEM_GLYPHS } from './icon-glyphs-system';

export const MORE_GLYPHS = { ...SYSTEM_GLYPHS, ...CHAT_GLYPHS, ...MEDIA_GLYPHS };

useGlyphs.setState(MORE_GLYPHS);
