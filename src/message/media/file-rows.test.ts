/*
 * Checks that a shortened file name keeps a recognisable end, and that icons follow from a file's
 * name and MIME type.
 */
import { expect, test } from 'vitest';
import { nameSplit } from './FileNameEllipsis';
import { fileTypeIcon } from './FileTypeIcon';

test.each([
  ['quarterly_financial_report_final.pdf', '_final.pdf'],
  ['report.pdf', '.pdf'],
  ['README', 'E'],
  ['.gitignore', 'ore'],
])('the name %s always shows its end %s', (name, end) => {
  expect(name.slice(nameSplit(name))).toBe(end);
});

// The extension counts in upper case too, and names without one rely on the MIME type.
test.each([
  ['Report.PDF', undefined, 'doc'],
  ['backup.tar.gz', undefined, 'file-archive'],
  ['photo.heic', undefined, 'file'],
  ['Смета', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', 'doc'],
  ['Архив', 'application/x-7z-compressed', 'file-archive'],
] as const)('%s of type %s has the icon %s', (name, mime, icon) => {
  expect(fileTypeIcon({ name, mime })).toBe(icon);
});
