/*
 * Offers three starting points and reports the chosen one as a change to the block, together with
 * whether the user wants to go on by hand. It saves nothing itself; that is left to the caller.
 */
import { defaultCustomization } from '../core/stores/customization';
import { Btn } from '../ui/controls/Btn';
import { IconTile } from '../ui/look/IconTile';
import type { CustomizationChange } from './menu-switches';
import { essentialCustomization } from './presets';
import styles from './Customization.module.css';

interface FirstCustomizationProps {
  /**
   * The two presets report false. The manual button reports true with a change that returns the
   * block as it is, so going on by hand starts from the current choices.
   */
  onChoose: (choice: CustomizationChange, isManual: boolean) => void;
}

/** Asks users who have never customized the app where to begin. */
export const FirstCustomization = ({ onChoose }: FirstCustomizationProps) => (
  <div className={styles.first}>
    <h2>Соберите Таво.Чат под себя</h2>
    <p>Оставьте только нужные разделы, настройки и команды. Выбор всегда можно изменить в Настройках.</p>
    <div className={styles.presets}>
      <button type="button" onClick={() => onChoose(defaultCustomization, false)}>
        <IconTile icon="grid" />
        <b>Всё под рукой</b>
        <span>Все разделы и команды</span>
      </button>
      <button type="button" onClick={() => onChoose(essentialCustomization, false)}>
        <IconTile icon="star" tone="green" />
        <b>Только главное</b>
        <span>Спокойный интерфейс</span>
      </button>
    </div>
    <Btn variant="secondary" onClick={() => onChoose((block) => block, true)}>
      Настроить вручную
    </Btn>
  </div>
);
