import type { ComponentType } from 'react';
import type { ComposerTools } from '../attachments';
import { type ComposerMode, useComposerMode } from '../composer-modes';
import { focusWithKeyboard } from '../use-composer-focus';
import { AttachmentMenu } from './AttachmentMenu';
import { CameraCapture } from './CameraCapture';
import { ContactShareModal } from './ContactShareModal';
import { NewPollScreen } from './NewPollScreen';
import { SharedPlace } from './SharedPlace';

/**
 * The props of a screen that creates an attachment. The screen lies over the attachment menu, and `onBack` returns
 * there.
 */
export interface AttachmentScreenTools extends ComposerTools {
  onBack: () => void;
  onClose: () => void;
  /** Closes the screen after sending. The next words belong to the text field. */
  onSent: () => void;
}

const SCREENS: Partial<Record<ComposerMode, ComponentType<AttachmentScreenTools>>> = {
  camera: CameraCapture,
  poll: NewPollScreen,
  location: SharedPlace,
  contact: ContactShareModal,
};

/** The attachment menu and the screens that it opens. The menu keeps the chosen files while such a screen is open. */
export function AttachmentViews(tools: ComposerTools) {
  const mode = useComposerMode(tools.chat.id);
  const Screen = SCREENS[mode];
  const close = () => tools.setMode('text');
  const handleSent = () => {
    close();
    focusWithKeyboard(tools.field);
  };
  return (
    <>
      <AttachmentMenu {...tools} isSuspended={mode !== 'attach'} />
      {Screen && <Screen {...tools} onBack={() => tools.setMode('attach')} onClose={close} onSent={handleSent} />}
    </>
  );
}
