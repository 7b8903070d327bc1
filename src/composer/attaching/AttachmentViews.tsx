import type { ComponentType } from 'react';
import type { ComposerTools } from '../attachments';
import { type ComposerMode, useComposerMode } from '../composer-modes';
import { AttachmentMenu } from './AttachmentMenu';
import { CameraCapture } from './CameraCapture';
import { ContactShareModal } from './ContactShareModal';
import { NewPoll } from './NewPoll';
import { SharedPlace } from './SharedPlace';

/** A screen that makes an attachment. It lies over the attachment menu, and `onBack` leads there. */
export interface AttachmentScreenTools extends ComposerTools {
  onBack: () => void;
  onClose: () => void;
}

const SCREENS: Partial<Record<ComposerMode, ComponentType<AttachmentScreenTools>>> = {
  camera: CameraCapture,
  poll: NewPoll,
  location: SharedPlace,
  contact: ContactShareModal,
};

/** The attachment menu and what opens from it. What was chosen in the menu waits there for the way back. */
export function AttachmentViews(tools: ComposerTools) {
  const mode = useComposerMode(tools.chat.id);
  const Screen = SCREENS[mode];
  return (
    <>
      <AttachmentMenu {...tools} isSuspended={mode !== 'attach'} />
      {Screen && <Screen {...tools} onBack={() => tools.setMode('attach')} onClose={() => tools.setMode('text')} />}
    </>
  );
}
