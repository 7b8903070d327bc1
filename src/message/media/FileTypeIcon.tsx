import type { Attachment } from '../../core/records/message';
import { type IconName, TCIcon } from '../../ui/look/TCIcon';

/** What kind of file it is, as far as its name or type tells. */
export const FileTypeIcon = ({ file }: { file: Attachment }) => <TCIcon name={fileTypeIcon(file)} size={20} />;

export function fileTypeIcon({ name = '', mime = '' }: Pick<Attachment, 'name' | 'mime'>): IconName {
  if (/\.(?:zip|rar|7z|tar|gz)$/i.test(name) || /zip|compressed/.test(mime)) return 'file-archive';
  const isDocument = /\.(?:pdf|docx?|txt|rtf|xlsx?|pptx?)$/i.test(name) || /^text\/|pdf|document/.test(mime);
  return isDocument ? 'doc' : 'file';
}
