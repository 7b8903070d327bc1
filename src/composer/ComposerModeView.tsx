import type { ComponentType } from 'react';
import type { ComposerTools } from './attachments';
import { type ComposerMode, useComposerMode } from './composer-modes';

/** What stands below the text, or lies over it, in each mode. A line is `late()`: its code comes with the first use. */
const VIEWS: Partial<Record<ComposerMode, ComponentType<ComposerTools>>> = {};

export function ComposerModeView(tools: ComposerTools) {
  const View = VIEWS[useComposerMode(tools.chat.id)];
  return View && <View {...tools} />;
}
