/** The site of an address, with a name for signing in there: "https://anna@site.example". */
const SITE = /^(https?:\/\/)([^/?#\\]*)/i;
/**
 * Foreign letters and signs can imitate the name of another site, for example with a "∕" that is no slash. They are only
 * shown in names like "пример.рф". All others are shown as the browser uses them: "xn--…".
 */
const CLEAR_SITE = /^(?:[!-~]*|(?:(?:[a-z\d-]+|[\d-]*[а-яё][а-яё\d-]*)\.)+[а-яё]+(?::\d+)?)$/i;
/** Characters without a picture, of which some turn the text behind them around. */
const UNSEEN = /[\p{Cc}\p{Cf}]/gu;

/**
 * An address that somebody else has written, as users may see it: its site looks like no other one. The name for signing
 * in is left out, because it can be the name of another site.
 */
export function showAddress(address: string): string {
  const shown = address.replace(SITE, (whole, scheme: string, place: string) => {
    const site = place.slice(place.lastIndexOf('@') + 1);
    if (CLEAR_SITE.test(site)) return scheme + site;
    return URL.canParse(whole) ? scheme + new URL(whole).host : whole;
  });
  return shown.replace(UNSEEN, encodeURIComponent);
}
