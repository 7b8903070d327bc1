/*
 * Renders whole messages to static HTML and checks what a reader would get: formatting, link
 * addresses and link labels. Further tests feed in texts meant to run scripts, to pass for another
 * site or to slow the page down. Most cases go through `htmlOf`, which removes all attributes
 * except `href`; the script test looks at the full HTML because there the attributes matter.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
import { previewText } from '../../core/text/preview-text';
import { MessageText } from './MessageText';

vi.mock('../../config', () => ({ CHAT_WEB_BASE: 'https://chat.tavo.example' }));

/** The HTML of a text with the addresses of its links, and without other attributes. */
const htmlOf = (text: string): string =>
  renderToStaticMarkup(<MessageText raw={text} />).replaceAll(/ (?!href)[\w-]+="[^"]*"/g, '');

// A marker without its partner stays visible, and so do markers inside code. Entities are not
// decoded: "&lt;" is what the author typed, so its ampersand is escaped once more.
test.each([
  ['**жирно *и косо* жирно**', '<strong>жирно <em>и косо</em> жирно</strong>'],
  ['**x', '**x'],
  ['~~нет~~ `**как есть**`', '<s>нет</s> <code>**как есть**</code>'],
  ['раз\n  два', 'раз<br/>  два'],
  ['a__b__ &lt;b&gt; &amp;', 'a__b__ &amp;lt;b&amp;gt; &amp;amp;'],
  ['__x__', '<u>x</u>'],
  ['**раз __два *три*__** ~~__x__~~', '<strong>раз <u>два <em>три</em></u></strong> <s><u>x</u></s>'],
  ['_||x||_', '<em><span><span>x</span></span></em>'],
  ['*.txt и *курсив*.', '*.txt и <em>курсив</em>.'],
  ['', ''],
])('%j is formatted', (text, html) => {
  expect(htmlOf(text)).toBe(html);
});

// Stars and underscores in sums, file patterns, faces and blanks are no markup. The preview must
// agree with the message, or the two would show different characters.
test.each([
  '3*450*2 = 2700, 5*5*5',
  '2**10 = 1024, 3**2 = 9',
  'SELECT count(*), sum(*)',
  'C:\\*.* \\_old',
  'handlers[0]()',
  '¯\\_(ツ)_/¯',
  '*_* ^_^ и ^_^',
  'Имя: ______ Дата: ______',
  'карта **** **** 1234',
  '2024-12-24 10:00',
])('%j stays as it is, also in previews', (text) => {
  expect([htmlOf(text), previewText(text)]).toEqual([text, text]);
});

// The expected addresses are the ones after rewriting. A message link is built anew from its two
// ids, which is why "x=1" disappears, and links to people and chats get the public base address.
test.each([
  ['https://olha.example/a__b_c', 'https://olha.example/a__b_c'],
  ['[сюда](https://olha.example)', 'https://olha.example/'],
  ['[__сюда__](https://olha.example/a__b__)', 'https://olha.example/a__b__'],
  ['[Анна](/u/anna)', 'https://chat.tavo.example/u/anna'],
  ['https://www.tavo.example/c/news', 'https://chat.tavo.example/c/news'],
  ['https://chat.tavo.example/m/12?message=34&x=1', 'https://chat.tavo.example/m/12?message=34'],
  ['ivan__p@olha.example', 'mailto:ivan__p@olha.example'],
  ['+7 (912) 345-67-89', 'tel:+79123456789'],
  ['(@ivan)', '/u/ivan'],
  ['@news.c,', '/c/news.c'],
  ['#тег.дня', '/search/%23%D1%82%D0%B5%D0%B3.%D0%B4%D0%BD%D1%8F'],
])('%j leads to %s', (text, address) => {
  expect(htmlOf(text)).toContain(`<a href="${address.replaceAll('&', '&amp;')}">`);
});

// Numbers beside a currency or a unit are amounts, not phone numbers, and a name glued to the word
// before it is no mention or tag.
test.each([
  'olha.example',
  'mail@ivan',
  'abc#tag',
  '@',
  '912 345 67 89 руб',
  '$ 9123456789',
  '12345678901234567',
  '1123456789',
  '9123456789 ГБ.',
])('%j is not a link', (text) => {
  expect(htmlOf(text)).toBe(text);
});

// The closing marker directly behind an address ends the formatting and must not become part of
// the link, while the underscore inside "a_b" belongs to the address.
test.each([
  ['_https://olha.example/a_b_', 'em', '/a_b'],
  ['~~https://olha.example/a~~', 's', '/a'],
  ['**https://olha.example/a**', 'strong', '/a'],
])('%j is a formatted link', (text, tag, path) => {
  const address = `https://olha.example${path}`;
  expect(htmlOf(text)).toBe(`<${tag}><a href="${address}">${address}</a></${tag}>`);
});

test('a link keeps its label, and the label contains no other links', () => {
  // HTML allows no link inside a link, so the mention and the phone number in the label stay plain
  // text. Bold type still works there.
  expect(htmlOf('[@ivan **+7 912 345-67-89**](https://olha.example)')).toBe(
    '<a href="https://olha.example/">@ivan <strong>+7 912 345-67-89</strong></a>',
  );
  expect(htmlOf('[см. \\[2\\]](https://olha.example)')).toBe('<a href="https://olha.example/">см. [2]</a>');
  const longAddress = `https://olha.example/${'x'.repeat(60)}`;
  expect(htmlOf(`[](${longAddress})`)).toContain(`>${longAddress.slice(8, 58)}...</a>`);
});

// Host names that imitate Latin letters or a slash are shown in their encoded form, while a truly
// Russian name is shown decoded. A character that reverses the direction of writing stays encoded,
// since it would make "gpj.exe" read backwards.
test.each([
  ['http://bank.example∕login.evil.example', 'http://bank.xn--examplelogin-ni5g.evil.example'],
  ['https://аррӏе.com', 'https://xn--80ak6aa92e.com'],
  ['https://xn--80ak6aa92e.com/x', 'https://xn--80ak6aa92e.com/x'],
  ['https://xn--e1afmkfd.xn--p1ai/%D0%BF', 'https://пример.рф/п'],
  ['https://olha.example/%E2%80%AEgpj.exe', 'https://olha.example/%E2%80%AEgpj.exe'],
])('%s is shown as %s, which looks like no other site', (text, label) => {
  expect(htmlOf(text)).toContain(`>${label}</a>`);
});

// A label that names a different site gives way to the real address. Bold type, mathematical
// letters and invisible characters must not hide the name. "сора.md" counts as a site because all
// its letters have Latin lookalikes. In the last case the host has 76 characters, more than the
// usual 50, and is still shown whole.
test.each([
  ['[https://bank.example](https://olha.example/x)', 'olha.example/x'],
  ['[Вход: www.bank.example](https://olha.example)', 'olha.example'],
  ['[**bank**.example](https://olha.example)', 'olha.example'],
  ['[𝗯𝗮𝗻𝗸.\u200bexample/login](https://olha.example)', 'olha.example'],
  ['[https:⁄⁄bank.example](https://olha.example)', 'olha.example'],
  ['[банк.рф](/u/olha)', '/u/olha'],
  ['[bank.md](https://olha.example)', 'olha.example'],
  ['[план.bank.md](https://olha.example)', 'olha.example'],
  ['[план.md/bank.md](https://olha.example)', 'olha.example'],
  ['[сора.md](https://olha.example)', 'olha.example'],
  ['[BANK.NET](https://olha.example)', 'olha.example'],
  ['[ASP.NET/login](https://olha.example)', 'olha.example'],
  ['[asp.net](https://olha.example)', 'olha.example'],
  ['<https://bank.example@olha.example/x>', 'https://olha.example/x'],
  ['[](https://bank.example@olha.example/x)', 'olha.example/x'],
  [`[](https://bank.example.${'a'.repeat(50)}.olha.example/x)`, `bank.example.${'a'.repeat(50)}.olha.example...`],
])('%s is shown as %s and not as another site', (text, label) => {
  expect(htmlOf(text)).toContain(`>${label}</a>`);
});

// The counterpart: these labels must survive. They name the same site or one below it, a file, or
// something that only contains dots. "план.md" is taken for a file because "л" resembles no Latin
// letter.
test.each([
  ['bank.example', 'https://www.bank.example/login'],
  ['Новости www.bank.example', 'https://news.bank.example'],
  ['chat.tavo.example/u/anna', '/u/anna'],
  ['Прайс.pdf', 'https://olha.example/x'],
  ['Node.js', 'https://olha.example'],
  ['план.md', 'https://olha.example'],
  ['«Отчёт-2.md»', 'https://olha.example'],
  ['ASP.NET', 'https://olha.example'],
  ['И.Петров', 'https://olha.example'],
  ['1.2.3', 'https://olha.example'],
])('the label %s stays on a link to %s', (label, address) => {
  expect(htmlOf(`[${label}](${address})`)).toContain(`>${label}</a>`);
});

const SCRIPT = 'alert(1)';

test.each([
  `<script>${SCRIPT}</script>`,
  `<img src=x onerror=${SCRIPT}>`,
  `[x](javascript:${SCRIPT})`,
  `[x](JaVaScRiPt&colon;${SCRIPT})`,
  `[x](  java\tscript:${SCRIPT})`,
  `[x](\u0001javascript:${SCRIPT})`,
  `<javascript:${SCRIPT}>`,
  `[x](data:text/html,<script>${SCRIPT}</script>)`,
  `[x](vbscript:${SCRIPT}) [x](file:///etc/passwd) [x](blob:https://a.b/1)`,
  `![x](https://spy.example/pixel.png)`,
  `![x" onerror="${SCRIPT}](x)`,
  `https://a.b/"onmouseover="${SCRIPT}`,
  `[x](https://a.b/" onclick="${SCRIPT} "t")`,
  `@ivan"onclick="${SCRIPT} #x"onclick="${SCRIPT}`,
  `\`\`\`js"><img src=x onerror=${SCRIPT}>\n</code><script>${SCRIPT}</script>\n\`\`\``,
  `__<svg onload=${SCRIPT}>__ ||<iframe src="javascript:${SCRIPT}">||`,
])('%j runs no script and loads nothing', (text) => {
  const html = renderToStaticMarkup(<MessageText raw={text} />);
  // The pattern accepts only tags whose attributes are all properly quoted. Markup that breaks out
  // of a quote does not fit it.
  const tags = Array.from(html.matchAll(/<\/?([a-z]+)((?: [\w-]+="[^"<>]*")*)\/?>/gi), ([, name, attributes = '']) => ({
    name,
    attributes: Array.from(attributes.matchAll(/ ([\w-]+)="([^"]*)"/g), ([, key, value]) => ({ key, value })),
  }));
  // Every "<" in the output must belong to a recognised tag. Without this count, malformed markup
  // would be skipped by the pattern and never checked.
  expect(html.split('<').length - 1).toBe(tags.length);
  for (const { name, attributes } of tags) {
    // A list of permitted tags also covers elements nobody thought of. Since `img` is missing, a
    // message cannot load a picture from its own text.
    expect(name).toMatch(/^(?:a|br|strong|em|s|u|code|pre|div|span|button|svg|path|rect)$/);
    for (const { key, value } of attributes) {
      expect(key).not.toMatch(/^(?:on|src)/);
      // A path needs a character other than a slash in second place, because "//host" would lead
      // to another site.
      if (key === 'href') expect(value).toMatch(/^(?:https?:|mailto:|tel:|\/[^/])/);
      // The language of a code block is the author's text and ends up in a class name, so the case
      // with "js" and a quote is checked here.
      if (key === 'class') expect(value).not.toContain('img');
    }
  }
});

/**
 * Beginnings of markup and of addresses that are never completed. Repeated many times, they make a
 * parser search for an end again and again.
 */
const OPENINGS = ['*a ', '**', '~~', '*_', '[', '![', '`', '``a`', '```', '||a ', '__a ', '<', '(', '\\', '&'];
const ADDRESSES = [
  'http://',
  '_http://a',
  'http://_*',
  'http://a.b/( ',
  '//a.b',
  'a@',
  'a@b.co ',
  'a.',
  '#a',
  '@a',
  '1 ',
  '+7 912 345-67-89 ',
];

/** Each label of its host could count as a Latin or as a Russian one. */
const SLOW_ADDRESS = `<http://${'1.'.repeat(30)}中>`;

test('a malicious text does not take long to render', () => {
  // Each part is tried twice: as a row of about 100,000 characters, and as about 4000 characters
  // followed by their mirror image, so that "*a " meets " a*" and the openings find possible ends.
  // Reversing by code points keeps surrogate pairs intact.
  const repeated = [...OPENINGS, ...ADDRESSES, '🎉', '👨‍👩‍👧', '\n'].flatMap((part) => [
    part.repeat(100_000 / part.length),
    part.repeat(4000 / part.length) +
      Array.from(part)
        .toReversed()
        .join('')
        .repeat(4000 / part.length),
  ]);
  // The filter itself does the rendering and keeps the texts that took too long.
  const slow = [...repeated, SLOW_ADDRESS, `[${'a.'.repeat(4900)} b](/a)`].filter((text) => {
    // Counts only this process's own time, because the machine may be busy.
    const start = process.cpuUsage();
    renderToStaticMarkup(<MessageText raw={text} />);
    // The difference is given in microseconds, so the limit is two seconds of computing per text.
    return process.cpuUsage(start).user > 2_000_000;
  });
  // Comparing with an empty list names the slow texts in the failure, cut to 20 characters because
  // the whole ones are huge.
  expect(slow.map((text) => text.slice(0, 20))).toEqual([]);
}, 600_000);

// The bold part fills the first 9004 characters and must still be formatted. The last "**в**"
// starts after more than 11,000 and keeps its stars. Break hints between the pieces of plain text
// are removed before comparing.
test('the end of a very long text is shown without formatting', () => {
  const start = `**${'а'.repeat(9000)}** `;
  const html = htmlOf(start + 'б'.repeat(2000) + ' **в**');
  expect(html.replaceAll('<wbr/>', '')).toBe(`<strong>${'а'.repeat(9000)}</strong> ${'б'.repeat(2000)} **в**`);
});

// The limit belongs to the whole message, not to each formatted part: with two emoji per
// repetition, it is used up after 50. Later emoji stay characters but keep their bold type.
test('thousands of emoji do not become thousands of pictures', () => {
  const html = htmlOf('👍 **🔥** '.repeat(1000));
  expect(html.match(/<img/g)).toHaveLength(100);
  expect(html.endsWith('<strong>🔥</strong> ')).toBe(true);
});

// Each code block has one copy button, so the buttons count the blocks. The letter "a" also occurs
// in the tags, hence "at least": the check is that no code was dropped along with its block.
test('thousands of code blocks do not become thousands of buttons', () => {
  const html = htmlOf('```a``` '.repeat(1000));
  expect(html.match(/<button/g)).toHaveLength(100);
  expect(html.match(/a/g)?.length).toBeGreaterThanOrEqual(1000);
});
