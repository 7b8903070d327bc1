/*
 * Edits the text of the review and shows whether the stored one is public. The typed text lives in
 * a draft, and an untouched field follows the user record. Saving passes two functions on: one
 * builds the changed part of the record, the other posts the text taken from it.
 */
import { Btn } from '../../ui/controls/Btn';
import { CardForm } from '../../ui/controls/Card';
import { TextArea } from '../../ui/controls/TextArea';
import { cn } from '../../ui/cn';
import { changeLatestUser } from '../change-own-user';
import { postProfileForm } from '../profile-service-api';
import type { ProfileFormProps } from './ProfileAppearanceForm';
import { useDraft } from './use-draft';
import styles from './Editor.module.css';

/** The user's review of the service. Others see it only after it was checked. */
export function ProfileReviewForm({ user, isSaving, save }: ProfileFormProps) {
  const { fields, typed, change, settle } = useDraft({ text: user.profileComment?.text ?? '' }, isSaving);
  const isPublic = user.profileComment?.status === 'public';
  // Spaces alone do not count as a review, but the text is sent without trimming.
  const isReady = fields.text.trim() !== '' && !isSaving(typed);

  const handleSave = async () => {
    if (!isReady) return;
    const isSaved = await save(async () => {
      // The typed text overrides the stored one, and `fields` steps in when there is no stored
      // review. Every save sets the status to private, even for a review that was public.
      await changeLatestUser(
        ({ profileComment: { text } = fields }) => ({ profileComment: { text, ...typed, status: 'private' } }),
        ({ profileComment: { text } }) => postProfileForm('/edit/comment', { text }),
      );
      return 'Отзыв отправлен на модерацию';
    }, typed);
    // `typed` belongs to the render in which the save began, so later typing stays in the draft.
    if (isSaved) settle(typed);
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
      <Btn type="submit" disabled={!isReady}>
        Сохранить отзыв
      </Btn>
    </CardForm>
  );
}
