/*
 * Edits the short and the long description as one draft with one button. The draft knows which of
 * the two was touched, and only those override the user record when saving. After a success the
 * draft drops the values that were sent, while a failed save leaves them in the fields for another
 * try.
 */
import { Btn } from '../../ui/controls/Btn';
import { CardForm } from '../../ui/controls/Card';
import { Input } from '../../ui/controls/Input';
import { TextArea } from '../../ui/controls/TextArea';
import { changeLatestUser } from '../change-own-user';
import { postProfileForm } from '../profile-service-api';
import type { ProfileFormProps } from './ProfileAppearanceForm';
import { useDraft } from './use-draft';

/** The texts with which users describe themselves. */
export function ProfileTextForm({ user, isSaving, save }: ProfileFormProps) {
  const { fields, typed, change, settle } = useDraft({ bio: user.bio ?? '', bioLong: user.bioLong ?? '' }, isSaving);

  const handleSave = async () => {
    // If only the short text was edited, `typed` is `{ bio: 'new' }` and `bioLong` comes from the
    // record passed in. The request carries both texts even then.
    const send = () =>
      changeLatestUser(
        ({ bio = '', bioLong = '' }) => ({ bio, bioLong, ...typed }),
        ({ bio, bioLong }) => postProfileForm('/edit/info', { short: bio, long: bioLong }),
      );
    const isSaved = await save(send, typed);
    if (isSaved) settle(typed);
  };

  return (
    <CardForm onSubmit={() => void handleSave()}>
      <Input
        label="Короткое описание"
        maxLength={500}
        value={fields.bio}
        onChange={(event) => change({ bio: event.target.value })}
      />
      <TextArea
        label="Подробное описание"
        rows={8}
        value={fields.bioLong}
        onChange={(event) => change({ bioLong: event.target.value })}
      />
      <Btn type="submit" disabled={isSaving(typed)}>
        Сохранить описание
      </Btn>
    </CardForm>
  );
}
