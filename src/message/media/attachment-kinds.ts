/** What a file is to somebody who sees the message. */

import type { Attachment } from '../../core/records/message';

type Kinded = Pick<Attachment, 'kind' | 'mime'>;

const hasType = ({ mime }: Kinded, type: string): boolean => mime?.startsWith(`${type}/`) ?? false;

export const isRoundAttachment = ({ kind }: Kinded): boolean => kind === 'round';

/** Browsers record sound into files whose type may be that of films. */
const isSound = ({ kind }: Kinded): boolean => ['voice', 'music', 'audio'].includes(kind);

export const isVideoAttachment = (file: Kinded): boolean =>
  file.kind === 'video' || (!isSound(file) && hasType(file, 'video'));

/** A picture or film that stands in albums. Round videos are films too, but have a shape and place of their own. */
export const isVisualAttachment = (file: Kinded): boolean =>
  !isRoundAttachment(file) && (file.kind === 'photo' || hasType(file, 'image') || isVideoAttachment(file));

export const isAudioAttachment = (file: Kinded): boolean => isSound(file) || hasType(file, 'audio');
