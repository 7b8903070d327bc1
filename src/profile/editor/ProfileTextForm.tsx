import { Btn } from '../../ui/controls/Btn';
import { CardForm } from '../../ui/controls/Card';
import { Input } from '../../ui/controls/Input';
import { TextArea } from '../../ui/controls/TextArea';
import { changeOwnUser } from '../change-own-user';
import { postProfileForm } from '../profile-service-api';
import type { ProfileFormProps } from './ProfileAppearanceForm';
import { useDraft } from './use-draft';

/** The texts with which users describe themselves. */
export function ProfileTextForm({ user, isBusy, save }: ProfileFormProps) {
  const { fields, change, settle } = useDraft({ short: user.bio ?? '', long: user.bioLong ?? '' });

  const handleSave = async () => {
    const change = { bio: fields.short, bioLong: fields.long };
    const isSaved = await save(() => changeOwnUser(change, () => postProfileForm('/edit/info', fields)));
    if (isSaved) settle(fields);
  };

  return (
    <CardForm onSubmit={() => void handleSave()}>
      <Input
        label="Короткое описание"
        maxLength={500}
        value={fields.short}
        onChange={(event) => change({ short: event.target.value })}
      />
      <TextArea
        label="Подробное описание"
        rows={8}
        value={fields.long}
        onChange={(event) => change({ long: event.target.value })}
      />
      <Btn size="sm" type="submit" disabled={isBusy}>
        Сохранить описание
      </Btn>
    </CardForm>
  );
}
