import { ScreenHeader } from '../ui/controls/ScreenHeader';
import { WaitingRows } from '../ui/layers/WaitingList';
import styles from './Settings.module.css';

/** Keeps the place of the settings menu while its code loads. */
export const SettingsWaiting = () => (
  <div className={styles.scroller}>
    <div className={styles.column}>
      <ScreenHeader title="Настройки" subtitle="аккаунт и параметры приложения" barClassName={styles.head} />
      <div className={styles.cards}>
        <div className={styles.card}>
          <WaitingRows />
        </div>
        <div className={styles.card}>
          <WaitingRows />
        </div>
      </div>
    </div>
  </div>
);
