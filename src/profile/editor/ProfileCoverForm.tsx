import { useState } from 'react';
import { usableMediaSrc } from '../../core/cache/media-addresses';
import type { User } from '../../core/records/user';
import { Btn } from '../../ui/controls/Btn';
import { CardForm } from '../../ui/controls/Card';
import { Select } from '../../ui/controls/Select';
import { changeOwnUser } from '../change-own-user';
import { postProfileForm } from '../profile-service-api';
import { PictureButton } from './PictureButton';
import type { ProfileFormProps } from './ProfileAppearanceForm';
import { useChosenPicture } from './use-chosen-picture';
import { useDraft } from './use-draft';
import styles from './Editor.module.css';

const DEFAULT_COLOR = '#c9d1dc';

/** The background of the profile's head: a colour or a picture. */
export function ProfileCoverForm({ user, isBusy, save }: ProfileFormProps) {
  const stored = readCover(user);
  const { fields, change, settle } = useDraft({ type: stored.type, color: stored.color });
  const { picture, choose } = useChosenPicture();
  /**
   * The cover that the chosen picture replaces. When the stored cover has changed, the chosen picture is no longer
   * needed.
   */
  const [replaced, setReplaced] = useState('');
  const chosen = replaced === stored.image ? picture : null;
  const isPicture = fields.type === 'img';
  const value = isPicture ? (chosen?.file ?? stored.image) : fields.color;

  const handleSave = async () => {
    const { type } = fields;
    const change = typeof value === 'string' ? { personalization: { type, value } } : {};
    const post = () => postProfileForm('/edit/personalization', { type, value });
    const isSaved = await save(() => changeOwnUser(change, post));
    if (isSaved && !isPicture) settle(fields);
  };

  return (
    <CardForm onSubmit={() => void handleSave()}>
      <Select label="Тип фона" value={fields.type} onChange={(event) => change({ type: event.target.value })}>
        <option value="color">Цвет</option>
        <option value="img">Изображение</option>
      </Select>
      {isPicture ? (
        <CoverPicture url={chosen?.url ?? usableMediaSrc(stored.image)} />
      ) : (
        <label className={styles.color}>
          <input
            type="color"
            aria-label="Цвет"
            value={fields.color || DEFAULT_COLOR}
            onChange={(event) => change({ color: event.target.value })}
          />
          {fields.color || DEFAULT_COLOR}
        </label>
      )}
      <div className={styles.buttons}>
        {isPicture && (
          <PictureButton
            label="Выбрать изображение"
            disabled={isBusy}
            onPick={(file) => {
              choose(file);
              setReplaced(stored.image);
            }}
          />
        )}
        <Btn size="sm" type="submit" disabled={isBusy || !value}>
          Сохранить оформление
        </Btn>
      </div>
    </CardForm>
  );
}

const CoverPicture = ({ url }: { url: string }) =>
  url ? <img src={url} alt="Обложка" className={styles.cover} /> : null;

/** Each type of cover has its own value, but the service stores only one of them. */
function readCover({ personalization }: User): { type: string; color: string; image: string } {
  const { type = 'color', value = '' } = personalization ?? {};
  if (type === 'img') return { type, color: DEFAULT_COLOR, image: value };
  return { type: 'color', color: value || DEFAULT_COLOR, image: '' };
}
