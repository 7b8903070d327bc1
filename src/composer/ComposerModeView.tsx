import type { ComponentType } from 'react';
import { late, lateDialog } from '../ui/layers/late';
import type { ComposerTools } from './attachments';
import { type ComposerMode, useComposerMode } from './composer-modes';
import styles from './Composer.module.css';

type ModeView = ComponentType<ComposerTools & { onClose: () => void }>;

const AttachmentViews: ModeView = lateDialog(() =>
  import('./attaching/AttachmentViews').then((module) => module.AttachmentViews),
);
export const LateVoiceRecorder = late(
  () => import('./recording/VoiceRecorder').then((module) => module.VoiceRecorder),
  EmptyRow,
);
export const LateComposerPicker = late(
  () => import('./ComposerPicker').then((module) => module.ComposerPicker),
  PickerPlace,
);
const RoundRecorder = late(() => import('./recording/RoundRecorder').then((module) => module.RoundRecorder), EmptyRow);

/**
 * The view for each mode. It stands below the text, replaces the text or covers it. Its code loads at the first use.
 */
const VIEWS: Partial<Record<ComposerMode, ModeView>> = {
  attach: AttachmentViews,
  camera: AttachmentViews,
  poll: AttachmentViews,
  location: AttachmentViews,
  contact: AttachmentViews,
  voice: LateVoiceRecorder,
  round: RoundRecorder,
  emoji: LateComposerPicker,
  stickers: LateComposerPicker,
};

export function ComposerModeView(tools: ComposerTools) {
  const View = VIEWS[useComposerMode(tools.chat.id)];
  return View && <View {...tools} onClose={() => tools.setMode('text')} />;
}

/** Takes the space of the text until the recorder's buttons have loaded. */
function EmptyRow() {
  return <div className={styles.emptyRow} />;
}

function PickerPlace() {
  return <p className={styles.pickerPlace}>Загрузка…</p>;
}
