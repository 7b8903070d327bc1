/*
 * Draws a page of samples for parts of the theme: buttons, text sizes, soft colours, shadows and a
 * dialog. The sample lists come from THEME_FIELDS, so a new size or shadow there appears here by
 * itself. The styles refer to tokens through var(), so the browser recolours the samples when the
 * tokens change, without a new render.
 */
import { Btn } from '../../ui/controls/Btn';
import { ScreenHeader } from '../../ui/controls/ScreenHeader';
import { THEME_FIELDS, type ThemeField } from '../theme-fields';
import styles from './ThemePreview.module.css';

const fieldsOf = (isWanted: (field: ThemeField) => boolean) => THEME_FIELDS.filter(isWanted);
/**
 * These lists are filtered once, when the module loads, which suffices because they depend on
 * nothing but THEME_FIELDS.
 */
const SIZES = fieldsOf(({ kind }) => kind === 'size');
/**
 * The suffix selects the colours: --color-accent-soft would be listed, --color-accent would not.
 */
const SOFT_COLORS = fieldsOf(({ kind, token }) => kind === 'color' && token.endsWith('-soft'));
const SHADOWS = fieldsOf(({ kind }) => kind === 'shadow');

/** Shows every size, soft colour and shadow that the other preview screens leave out. */
export const PreviewElements = () => (
  <div className={styles.page}>
    <ScreenHeader title="Элементы" />
    <div className={styles.buttons}>
      <Btn>Основная кнопка</Btn>
      <Btn variant="secondary">Обычная кнопка</Btn>
      <Btn variant="soft">Мягкая кнопка</Btn>
    </div>
    <div className={styles.panel}>
      {SIZES.map(({ token, label }) => (
        <p key={token} style={{ fontSize: `var(${token})` }}>
          {label}
        </p>
      ))}
      <code>Фрагмент кода</code>
    </div>
    <div className={styles.swatches}>
      {SOFT_COLORS.map(({ token, label }) => (
        <span key={token} style={{ background: `var(${token})` }}>
          {label}
        </span>
      ))}
    </div>
    <div className={styles.swatches}>
      {SHADOWS.map(({ token, label }) => (
        <span key={token} className={styles.raised} style={{ boxShadow: `var(${token})` }}>
          {label}
        </span>
      ))}
    </div>
    <div className={styles.scrim}>
      <div className={styles.dialog}>
        <b>Окно подтверждения</b>
        <p>Изменения сохранены</p>
        <Btn size="sm">Понятно</Btn>
      </div>
    </div>
  </div>
);
