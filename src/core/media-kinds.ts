/** The kinds of attachments that can be opened in the viewer, downloaded and cached. */
export const MEDIA_ATTACHMENT_KINDS = ['photo', 'video', 'voice', 'audio', 'music', 'round', 'file'] as const;
