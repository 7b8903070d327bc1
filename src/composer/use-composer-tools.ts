/*
 * Combines what the caller passes in with actions bound to one chat. The mode is kept under the
 * chat's id outside this hook, while the error text and the missing permission are local state.
 * Picked files go to the tray of the current writing place, and a refusal comes back as error
 * text.
 */
import { useState } from 'react';
import { isNativePermissionDeniedError, type PermissionKind } from '../platform/browser/permissions';
import { addPickedFiles, ROUND_IS_ALONE } from './attaching/pending-attachments';
import { trayIdOf } from './attaching/trays';
import type { ComposerTools } from './attachments';
import { setComposerMode, useComposerMode } from './composer-modes';
import { writingPlaceOf } from './writing-place';
import { focusWithKeyboard } from './use-composer-focus';

/**
 * The six omitted names are the ones that the hook fills in itself.
 */
type Given = Omit<ComposerTools, 'trayId' | 'setMode' | 'attach' | 'error' | 'setError' | 'fail'>;

/** Builds what the composer passes to everything that it opens. */
export function useComposerTools(given: Given) {
  const { chat, editingMsg } = given;
  const [error, setError] = useState('');
  const [missingPermission, setMissingPermission] = useState<PermissionKind | null>(null);
  const mode = useComposerMode(chat.id);
  const trayId = trayIdOf(writingPlaceOf(chat.id, given.sendContext), editingMsg);

  const tools: ComposerTools = {
    ...given,
    trayId,
    setMode: (mode) => setComposerMode(chat.id, mode),
    attach: (files, { asFile } = {}) => {
      try {
        // Thrown into the catch below, so this refusal also shows its text and leaves the mode and
        // focus alone.
        if (mode === 'round') throw new Error(ROUND_IS_ALONE);
        addPickedFiles(trayId, files, asFile);
      } catch (refusal) {
        setError((refusal as Error).message);
        return;
      }
      setError('');
      // A voice message is recorded on beside them.
      if (mode === 'voice') return;
      setComposerMode(chat.id, 'text');
      // After choosing files, the user can write a text or send by Enter.
      focusWithKeyboard(given.field);
    },
    error,
    setError,
    // A denied permission is returned beside the tools, and `text` is then dropped.
    fail: (failure, text) => {
      if (isNativePermissionDeniedError(failure)) setMissingPermission(failure.permission);
      else setError(text);
    },
  };
  return { tools, missingPermission, closePermission: () => setMissingPermission(null) };
}
