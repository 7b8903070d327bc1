import { useMutation } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { useToastIfLeft } from '../ui/layers/refusals';
import { messageOf } from '../core/api/api-errors';
import { Btn } from '../ui/controls/Btn';
import { CardForm } from '../ui/controls/Card';
import { Input } from '../ui/controls/Input';
import { PictureInput, type PictureInputHandle } from '../ui/controls/PictureInput';
import { type ChosenPicture, useChosenPicture } from '../profile/editor/use-chosen-picture';
import { useDraft } from '../profile/editor/use-draft';
import { TextArea } from '../ui/controls/TextArea';
import { TCIcon } from '../ui/look/TCIcon';
import { RefusalNote } from '../ui/RefusalNote';
import type { Bot } from './bots-api';
import { saveBotProfile } from './save-bot-profile';
import styles from './Bots.module.css';

const PICTURE_TYPES = 'image/jpeg,image/png,image/webp,image/gif';

interface BotProfileFormProps {
  bot: Bot;
  onCancel: () => void;
  onSaved: (saved: Partial<Bot>) => void;
}

/** Name, description and picture of a bot. */
export function BotProfileForm({ bot, onCancel, onSaved }: BotProfileFormProps) {
  const { fields, typed, change } = useDraft({ name: bot.name, description: bot.description });
  const { picture, choose } = useChosenPicture();
  const toastIfLeft = useToastIfLeft();
  const saving = useMutation({
    mutationFn: () => saveBotProfile(bot, { ...typed, picture: picture?.file }),
    onSuccess: onSaved,
    onError: (error) => toastIfLeft('Не удалось сохранить профиль бота', error),
  });
  const [pictureFault, setPictureFault] = useState('');

  const handlePicture = (file: File) => {
    const isPicture = file.type.startsWith('image/');
    saving.reset();
    setPictureFault(isPicture ? '' : 'Выберите изображение');
    if (isPicture) choose(file);
  };
  const fault = pictureFault || (saving.error && messageOf(saving.error, 'Ошибка сохранения'));

  return (
    <CardForm onSubmit={() => saving.mutate()}>
      <Input
        placeholder="Имя бота"
        aria-label="Имя бота"
        value={fields.name}
        onChange={(event) => change({ name: event.target.value })}
      />
      <TextArea
        rows={3}
        className={styles.lines3}
        placeholder="Описание (необязательно)"
        aria-label="Описание"
        value={fields.description}
        onChange={(event) => change({ description: event.target.value })}
      />
      <PictureChooser picture={picture} onPick={handlePicture} />
      <RefusalNote refusal={fault ? { message: fault } : null} />
      <div className={styles.halves}>
        <Btn variant="secondary" size="sm" onClick={onCancel}>
          Отмена
        </Btn>
        <Btn type="submit" size="sm" disabled={saving.isPending}>
          {saving.isPending ? 'Сохранение…' : 'Сохранить'}
        </Btn>
      </div>
    </CardForm>
  );
}

function PictureChooser({ picture, onPick }: { picture: ChosenPicture | null; onPick: (file: File) => void }) {
  const input = useRef<PictureInputHandle>(null);
  return (
    <>
      <PictureInput ref={input} label="Загрузить аватар" accept={PICTURE_TYPES} onPick={onPick} />
      <button type="button" className={styles.chooser} onClick={() => input.current?.open()}>
        {picture ? <img src={picture.url} alt="Новый аватар бота" /> : <TCIcon name="image" size={20} />}
        <span>{picture?.file.name ?? 'Загрузить аватар'}</span>
      </button>
    </>
  );
}
