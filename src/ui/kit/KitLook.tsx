/*
 * Renders samples of the visual basics, with hardly any logic: constant tables at the top are
 * mapped to swatches, lines of text and icons, and the avatars, emoji and skeletons are written
 * out case by case. Nothing here holds state. Colours and font sizes are given as CSS custom
 * properties, so the browser applies a change of their values without a new render.
 */
import { Avatar } from '../look/Avatar';
import { EmojiImage } from '../look/EmojiImage';
import { EmojiPicture } from '../look/EmojiPicture';
import { PlainAvatar } from '../look/PlainAvatar';
import { Skeleton, SkeletonList } from '../look/Skeleton';
import { FIRST_GLYPHS } from '../look/icon-glyphs-first';
import { MORE_GLYPHS } from '../look/icon-glyphs-more';
import { type IconName, TCIcon } from '../look/TCIcon';
import { KitCard } from './KitCard';
import styles from './Kit.module.css';

/**
 * Taken from the glyph tables themselves, so a glyph added to either appears in the gallery
 * without a change here. A name found in both tables is listed once. The cast is needed because
 * Object.keys returns plain strings.
 */
const ICON_NAMES = Object.keys({ ...FIRST_GLYPHS, ...MORE_GLYPHS }) as IconName[];

/**
 * The key is the caption under the swatch and the value is the end of the custom property's name:
 * `canvas` is painted with var(--color-bg-canvas). A misspelt value raises no type error; its
 * swatch just has no background.
 */
const COLORS = {
  canvas: 'bg-canvas',
  surface: 'bg-surface',
  border: 'border',
  muted: 'text-muted',
  text: 'text',
  accent: 'accent',
  fill: 'accent-fill',
  ink: 'accent-ink',
  soft: 'accent-soft',
  neutral: 'neutral-soft',
  green: 'green',
  red: 'red',
  orange: 'orange',
  purple: 'purple',
  mark: 'mark',
};

/**
 * Each row is the end of a --font-size- property, a font weight and the sample text, so '13-5'
 * reads var(--font-size-13-5). The size is also the React key and must not occur twice.
 */
const TEXTS = [
  ['xxl', 700, 'Новая папка'],
  ['xl', 700, 'Заголовок раздела'],
  ['lg', 700, 'Имя в шапке, кнопка'],
  ['13-5', 400, 'Сообщение, строка меню'],
  ['sm', 400, 'Превью, вкладка, цитата'],
  ['xs', 400, 'Время, счётчик, подпись'],
] as const;

/**
 * A picture held in the code, so the avatar that uses it needs no request to a server. Encoding is
 * needed because the markup contains spaces, quotes and angle brackets, which do not belong in a
 * URL as they are.
 */
const FACE =
  'data:image/svg+xml,' +
  encodeURIComponent(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 2 2"><path fill="teal" d="M0 0h2v2H0z"/><circle cx="1" cy="1.2" r=".5" fill="beige"/></svg>',
  );
const PINK = { bg: '', fg: '#ff00ab' };
const GREEN = { bg: '', fg: '#00a500' };

/** The basic elements: colours, text sizes, icons, avatars and placeholders. */
export function KitLook() {
  return (
    <>
      <KitCard title="Цвет">
        <div className={styles.swatches}>
          {Object.entries(COLORS).map(([name, token]) => (
            <span key={name}>
              <span className={styles.swatch} style={{ background: `var(--color-${token})` }} />
              {name}
            </span>
          ))}
        </div>
      </KitCard>
      <KitCard title="Шрифт">
        <div>
          {TEXTS.map(([size, weight, text]) => (
            <div key={size} style={{ fontSize: `var(--font-size-${size})`, fontWeight: weight }}>
              {text}
            </div>
          ))}
          <code style={{ fontFamily: 'var(--font-mono)' }}>const ширина = 2.4;</code>
        </div>
      </KitCard>
      <KitCard title="Значки">
        <div className={styles.icons}>
          {ICON_NAMES.map((name) => (
            <span key={name} title={name}>
              <TCIcon name={name} />
            </span>
          ))}
        </div>
      </KitCard>
      <KitCard title="Аватары">
        <div className={styles.line}>
          <Avatar />
          <Avatar chat={{ kind: 'dm', initials: 'ДМ', online: true }} />
          <Avatar chat={{ kind: 'dm', initials: 'ОЛ', color: PINK, avatar: FACE, online: true }} />
          <Avatar chat={{ kind: 'dm', initials: 'ПГ', color: PINK, avatar: '/missing.png' }} />
          <PlainAvatar initials="ВЫ" color={GREEN} size={32} online />
          <PlainAvatar initials="ВЫ" color={GREEN} size={56} onClick={() => {}} label="Профиль" />
        </div>
        <div className={styles.line}>
          <Avatar chat={{ kind: 'group', initials: 'ГР', color: GREEN }} statusesNoActive={false} />
          <Avatar chat={{ kind: 'channel', initials: 'КН', verified: true }} statusesNoActive={false} />
          <Avatar chat={{ kind: 'bot', initials: 'БТ', color: PINK }} statusesNoActive={false} />
        </div>
      </KitCard>
      <KitCard title="Эмодзи">
        <p>
          В строке <EmojiPicture emoji="👍" /> и крупно <EmojiPicture emoji="❤️" size={40} />, нет в наборе:{' '}
          <EmojiPicture emoji="✓" size={24} />
        </p>
        <div className={styles.line}>
          <EmojiImage unified="1f600" alt="😀" />
          <EmojiImage unified="2764-FE0F" alt="❤" eager />
          <EmojiImage unified="2713" />
        </div>
      </KitCard>
      <KitCard title="Загрузка">
        <SkeletonList count={2} />
        <Skeleton height={12} />
      </KitCard>
    </>
  );
}
