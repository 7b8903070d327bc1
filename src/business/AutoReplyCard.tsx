/*
 * Shows a switch and, while it is on, a text field for one automatic reply. The card holds no
 * state: each change goes to the parent as a whole AutoReply, with the untouched part copied from
 * the props. Turning the switch off therefore hides the field but keeps its text for the next
 * time.
 */
import { Card } from '../ui/controls/Card';
import { SwitchRow } from '../ui/controls/Rows';
import { TextArea } from '../ui/controls/TextArea';
import type { TileTone } from '../ui/look/IconTile';
import type { IconName } from '../ui/look/TCIcon';
import type { AutoReply } from './business-draft';
import styles from './Business.module.css';

interface AutoReplyCardProps {
  icon: IconName;
  tone: TileTone;
  title: string;
  note: string;
  placeholder: string;
  reply: AutoReply;
  onChange: (reply: AutoReply) => void;
}

/** A text that the service sends automatically in the user's name. */
export function AutoReplyCard({ reply, placeholder, onChange, ...row }: AutoReplyCardProps) {
  const { enabled, text } = reply;
  return (
    <Card>
      <SwitchRow {...row} on={enabled} onChange={(isOn) => onChange({ text, enabled: isOn })} />
      {enabled && (
        <div className={styles.fields}>
          <TextArea
            rows={3}
            className={styles.lines3}
            placeholder={placeholder}
            aria-label={row.title}
            value={text}
            onChange={({ target }) => onChange({ enabled, text: target.value })}
          />
        </div>
      )}
    </Card>
  );
}
