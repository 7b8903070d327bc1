/*
 * Edits the cover, which is either a colour or a picture. Type and colour live in a draft, the
 * picked picture lives in useChosenPicture, and handleSave sends whichever belongs to the selected
 * type. A new picture is uploaded as a file; other changes are merged with the latest stored
 * cover. After an upload the local picture stays on show until the stored address changes.
 */
import { useState } from 'react';
import { usableMediaSrc } from '../../core/cache/media-addresses';
import type { User } from '../../core/records/user';
import { Btn } from '../../ui/controls/Btn';
import { CardForm } from '../../ui/controls/Card';
import { Select } from '../../ui/controls/Select';
import { useUnsavedForm } from '../../ui/layers/covers';
import { changeLatestUser, changeOwnUser } from '../change-own-user';
import { postProfileForm } from '../profile-service-api';
import { PictureButton } from './PictureButton';
import type { ProfileFormProps } from './ProfileAppearanceForm';
import { useChosenPicture } from './use-chosen-picture';
import { useDraft } from './use-draft';
import styles from './Editor.module.css';

const DEFAULT_COLOR = '#c9d1dc';

/** The background of the profile's head: a colour or a picture. */
export function ProfileCoverForm({ user, isBusy, isSaving, save }: ProfileFormProps) {
  const stored = readCover(user);
  const { picture, choose } = useChosenPicture();
  /** The cover that the saved picture has replaced. The chosen picture stands in until the service names the new one. */
  const [replaced, setReplaced] = useState<string | null>(null);
  const { fields, typed, change, settle } = useDraft(
    { type: stored.type, color: stored.color },
    ({ type }) => isBusy || (type === 'img' && replaced !== null),
  );
  // With 'a.jpg' stored, saving a new picture sets replaced to 'a.jpg' and the local one stays.
  // Once the stored address is 'b.jpg', the two differ, chosen becomes null and the stored picture
  // is shown.
  const chosen = replaced === null || replaced === stored.image ? picture : null;
  const isPicture = fields.type === 'img';
  // Switching to a colour leaves the file out of the save but does not forget it; switching back
  // brings it up again.
  const file = isPicture ? chosen?.file : undefined;
  const edited = { ...typed, file };
  // Covers only a picked picture that is neither saved nor being saved.
  useUnsavedForm(file !== undefined && replaced === null && !isBusy);

  const handleSave = async () => {
    // A file replaces the whole cover, so the latest user is needed only in the other case.
    const send = () =>
      file
        ? changeOwnUser({}, () => postCover({ type: 'img', value: file }))
        : changeLatestUser(
            (latest) => {
              // Typed values win over the latest cover. If that is a colour and the user typed
              // only the type 'img', image is empty here.
              const { type, color, image } = { ...readCover(latest), ...typed };
              // The picture this form knows fills in when the latest cover has none.
              return { personalization: { type, value: type === 'img' ? image || stored.image : color } };
            },
            ({ personalization }) => postCover(personalization),
          );
    const isSaved = await save(send, edited);
    // The address from before the upload. It is '' if the cover was a colour, which still differs
    // from null, the sign that no upload awaits its address.
    if (isSaved && file) setReplaced(stored.image);
    if (isSaved && !isPicture) settle(typed);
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
            onChange={(event) => change({ type: 'color', color: event.target.value })}
          />
          <span>{fields.color || DEFAULT_COLOR}</span>
        </label>
      )}
      {isPicture && (
        <PictureButton
          label="Выбрать изображение"
          disabled={isBusy}
          onPick={(file) => {
            choose(file);
            // Without this reset, a picture picked after an earlier upload would stay hidden, as
            // replaced no longer matches the stored address.
            setReplaced(null);
          }}
        />
      )}
      <Btn type="submit" disabled={isSaving(edited) || (isPicture && !file && !stored.image)}>
        Сохранить оформление
      </Btn>
    </CardForm>
  );
}

const postCover = (cover: { type: string; value: string | File }) => postProfileForm('/edit/personalization', cover);

const CoverPicture = ({ url }: { url: string }) =>
  url ? <img src={url} alt="Обложка" className={styles.cover} /> : null;

/** Each type of cover has its own value, but the service stores only one of them. */
function readCover({ personalization }: User): { type: string; color: string; image: string } {
  // `value` is a colour or a picture address depending on the type. { type: 'img', value: 'a.jpg'
  // } gives image 'a.jpg' and the default colour; a type other than 'img' is read as a colour.
  const { type = 'color', value = '' } = personalization ?? {};
  if (type === 'img') return { type, color: DEFAULT_COLOR, image: value };
  return { type: 'color', color: value || DEFAULT_COLOR, image: '' };
}
