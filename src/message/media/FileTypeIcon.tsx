import type { Attachment } from '../../core/records/message';
import { type IconName, TCIcon } from '../../ui/look/TCIcon';

/** The icon for a file's type, found by its name or type. */
export const FileTypeIcon = ({ file }: { file: Attachment }) => <TCIcon name={fileTypeIcon(file)} size={20} />;

export function fileTypeIcon({ name = '', mime = '' }: Pick<Attachment, 'name' | 'mime'>): IconName {
  if (/\.(?:zip|rar|7z|tar|gz)$/i.test(name) || /zip|compressed/.test(mime)) return 'file-archive';
  const isDocument = /\.(?:pdf|docx?|txt|rtf|xlsx?|pptx?)$/i.test(name) || /^text\/|pdf|document/.test(mime);
  return isDocument ? 'doc' : 'file';
}
