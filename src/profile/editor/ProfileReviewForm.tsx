import { Btn } from '../../ui/controls/Btn';
import { CardForm } from '../../ui/controls/Card';
import { TextArea } from '../../ui/controls/TextArea';
import { cn } from '../../ui/cn';
import { changeOwnUser } from '../change-own-user';
import { postProfileForm } from '../profile-service-api';
import type { ProfileFormProps } from './ProfileAppearanceForm';
import { useDraft } from './use-draft';
import styles from './Editor.module.css';

/** The user's review of the service. Others see it only after it was checked. */
export function ProfileReviewForm({ user, isBusy, save }: ProfileFormProps) {
  const { fields, change, settle } = useDraft({ text: user.profileComment?.text ?? '' });
  const isPublic = user.profileComment?.status === 'public';
  const isReady = fields.text.trim() !== '' && !isBusy;

  const handleSave = async () => {
    if (!isReady) return;
    const isSaved = await save(async () => {
      const profileComment = { ...fields, status: 'private' };
      await changeOwnUser({ profileComment }, () => postProfileForm('/edit/comment', fields));
      return 'Отзыв отправлен на модерацию';
    });
    if (isSaved) settle(fields);
  };

  return (
    <CardForm onSubmit={() => void handleSave()}>
      <p>
        Статус:{' '}
        <b className={cn(isPublic && styles.published)}>{isPublic ? 'опубликован' : 'на модерации / не опубликован'}</b>
      </p>
      <TextArea
        label="Отзыв о проекте"
        rows={6}
        value={fields.text}
        onChange={(event) => change({ text: event.target.value })}
      />
      <Btn size="sm" type="submit" disabled={!isReady}>
        Сохранить отзыв
      </Btn>
    </CardForm>
  );
}
