/** The words of links, and whether they fit the site behind them. Strangers write both. */

import { showAddress } from '../../core/text/web-address';
import { isOwnServiceHost, readWebUrl } from './links';

/** An address anywhere in the words. */
const WRITTEN_ADDRESS = /(?:https?:\/\/|www\.)[^\s/?#]+/i;
/** The name of a site as the only word, with or without a path. */
const SITE_NAME =
  /^[^\p{L}\p{N}]*(?:https?[^\p{L}\p{N}]+)?((?:[\p{L}\p{N}-]+\.)+(?=\p{L}{2})(?:рф|рус|\p{L}*[a-z]\p{L}*))(?:[^\p{L}\p{N}]\S*)?$/iu;
/** Longer than any name of a site. In a malicious text, the search would take long. */
const MAX_LENGTH = 300;
const FILE_NAME =
  /\.(?:apk|css|csv|docx?|epub|exe|gif|html?|jpe?g|js|json|mov|odt|pdf|png|pptx?|psd|rar|rtf|ts|txt|webp|xlsx?|xml|zip)$/i;
/**
 * Whole texts that only look like the name of a site. "md" and "py" also belong to countries, whose sites have Latin
 * names: one letter of the file must look like no Latin one. Some other names count only as their makers write them.
 */
const NO_SITE =
  /^[^\p{L}\p{N}]*(?:[А-яЁё\d-]*[ДЖИЙЛФЦЧЩЭЮЯджийлфцчщэюя][А-яЁё\d-]*\.(?:md|py)|README\.md|(?:ADO|ASP|VB)\.NET)[^\p{L}\p{N}]*$/u;

/** Whether a text is the address of another site than the link, as in "[bank.example](https://olha.example)". */
export function namesOtherSite(text: string, address: string): boolean {
  // Some letters look like others, or like none.
  const plain = text
    .normalize('NFKC')
    .replace(/\p{Default_Ignorable_Code_Point}/gu, '')
    .trim();
  const start = plain.slice(0, MAX_LENGTH);
  const [, name = ''] = (!NO_SITE.test(start) && SITE_NAME.exec(start)) || [];
  const written = WRITTEN_ADDRESS.exec(plain)?.[0] ?? (FILE_NAME.test(name) ? '' : name);
  if (!written) return false;
  const named = readWebUrl(written.replace(/^(?!https?:)/i, 'https://'));
  const real = readWebUrl(address);
  return !named || !real || !isSameSite(named, real);
}

/** A site decides about the names below its own. */
const isSameSite = (one: URL, other: URL): boolean =>
  (isOwnServiceHost(one) && isOwnServiceHost(other)) || isWithin(one, other) || isWithin(other, one);

const isWithin = (inner: URL, outer: URL): boolean =>
  `.${inner.hostname}`.endsWith(`.${outer.hostname.replace(/^www\./, '')}`);

/** The label of a link that has no text of its own. The name of the site is never cut. */
export function shortLinkLabel(address: string): string {
  const label = showAddress(address)
    .replace(/^https?:\/\//i, '')
    .replace(/\/$/, '');
  const length = Math.max(50, label.search(/[/?#]|$/));
  return label.length > length ? `${label.slice(0, length)}...` : label;
}
