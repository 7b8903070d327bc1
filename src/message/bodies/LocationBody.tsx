import { late } from '../../ui/layers/late';
import type { MessageContentProps } from './MessageContent';
import styles from './MessageContent.module.css';

const LocationMessage = late(
  () => import('../../location/LocationMessage').then((module) => module.LocationMessage),
  () => <div className={styles.place} />,
);

/** A place, or the live position of a person. */
export const LocationBody = ({ msg, chatId }: MessageContentProps) => <LocationMessage msg={msg} chatId={chatId} />;
