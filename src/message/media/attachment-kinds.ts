/** The kinds of files as the user sees them. */

import type { Attachment } from '../../core/records/message';

type Kinded = Pick<Attachment, 'kind' | 'mime'>;

const hasType = ({ mime }: Kinded, type: string): boolean => mime?.startsWith(`${type}/`) ?? false;

export const isRoundAttachment = ({ kind }: Kinded): boolean => kind === 'round';

/** Needed because browsers sometimes record sound into files with a video type. */
const isSound = ({ kind }: Kinded): boolean => ['voice', 'music', 'audio'].includes(kind);

export const isVideoAttachment = (file: Kinded): boolean =>
  file.kind === 'video' || (!isSound(file) && hasType(file, 'video'));

/** Whether a file is a picture or video for albums. Video notes are excluded: they have their own shape and place. */
export const isVisualAttachment = (file: Kinded): boolean =>
  !isRoundAttachment(file) && (file.kind === 'photo' || hasType(file, 'image') || isVideoAttachment(file));

export const isAudioAttachment = (file: Kinded): boolean => isSound(file) || hasType(file, 'audio');
