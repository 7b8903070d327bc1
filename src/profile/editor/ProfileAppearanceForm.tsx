/*
 * Edits the picture and the gender, which are saved separately. A picked file passes the size
 * check, opens the crop dialog and is uploaded from there, while the gender is a draft sent by the
 * form's submit. Both go through the same save function, so they share the busy state and the
 * note.
 */
import type { User } from '../../core/records/user';
import { Btn } from '../../ui/controls/Btn';
import { CardForm } from '../../ui/controls/Card';
import { Select } from '../../ui/controls/Select';
import { lateDialog } from '../../ui/layers/late';
import { PlainAvatar } from '../../ui/look/PlainAvatar';
import { changeLatestUser, changeOwnUser } from '../change-own-user';
import { postProfileForm } from '../profile-service-api';
import { PictureButton } from './PictureButton';
import { useChosenPicture } from './use-chosen-picture';
import { useDraft } from './use-draft';
import type { ProfileSave } from './use-profile-save';
import styles from './Editor.module.css';

/**
 * The dynamic import lets the crop dialog and its library load apart from this form.
 */
const AvatarCropDialog = lateDialog(() => import('./AvatarCropDialog').then((module) => module.AvatarCropDialog));

/**
 * 20,971,520 bytes. A file of exactly this size is still accepted.
 */
const MAX_BYTES = 20 * 1024 * 1024;

export interface ProfileFormProps extends ProfileSave {
  user: User;
}

/** The user's picture and gender. */
export function ProfileAppearanceForm({ user, isBusy, isSaving, note, save, tell }: ProfileFormProps) {
  const { initials, color, avatar } = user;
  const { picture, choose, forget } = useChosenPicture();
  const { fields, typed, change, settle } = useDraft({ gender: user.gender ?? '' }, isSaving);

  const handlePick = (file: File) => {
    if (file.size > MAX_BYTES) return tell('Файл должен быть не больше 20 МБ');
    // Called without a text before the dialog opens, because the dialog shows the text of a failed
    // note as its own error.
    tell();
    choose(file);
  };
  const handleAvatar = async (cut: () => Promise<File>) => {
    const isSaved = await save(async () => {
      // Cutting runs inside save, so that its failure is handled like a failed upload.
      const file = await cut();
      // The change is empty because the new picture's address is not known here; the user query
      // that changeOwnUser invalidates has to bring it.
      await changeOwnUser({}, () => postProfileForm('/edit/avatar', { file }));
      return 'Фото профиля обновлено';
    });
    // After a failure the picture stays, and with it the dialog, so the user can try again.
    if (isSaved) forget();
  };
  const handleGender = async () => {
    // The typed gender overrides the latest stored one. If nothing was typed, the latest value is
    // sent back unchanged.
    const send = () =>
      changeLatestUser(
        ({ gender = '' }) => ({ gender, ...typed }),
        (latest) => postProfileForm('/edit/gender', latest),
      );
    // typed comes from the render in which the user submitted, so settle gets exactly the values
    // that were sent.
    if (await save(send, typed)) settle(typed);
  };

  return (
    <CardForm onSubmit={() => void handleGender()}>
      <div className={styles.photo}>
        <PlainAvatar initials={initials || '??'} color={color} avatar={avatar} size={72} />
        <div>
          <b>Фото профиля</b>
          <p>JPG, PNG, GIF или WebP, не более 20 МБ</p>
        </div>
        <PictureButton label="Выбрать" disabled={isBusy} onPick={handlePick} />
      </div>
      <Select label="Пол" value={fields.gender} onChange={(event) => change({ gender: event.target.value })}>
        <option value="">Не указан</option>
        <option value="male">Мужской</option>
        <option value="female">Женский</option>
      </Select>
      <Btn type="submit" disabled={isSaving(typed)}>
        Сохранить
      </Btn>
      {picture && (
        <AvatarCropDialog
          picture={picture}
          isBusy={isBusy}
          error={note?.hasFailed ? note.text : undefined}
          onCrop={(cut) => void handleAvatar(cut)}
          onClose={forget}
        />
      )}
    </CardForm>
  );
}
