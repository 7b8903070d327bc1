/*
 * Edits a bot's name, description and picture as one draft. The texts live in useDraftForm and the
 * picture in useChosenPicture; `send` joins them, passes the saved fields to the parent and then
 * forgets the picture. A wrong file is refused here before anything is sent, and its message
 * shares one note with failures of saving.
 */
import { useRef, useState } from 'react';
import { Btn } from '../ui/controls/Btn';
import { CardForm } from '../ui/controls/Card';
import { Input } from '../ui/controls/Input';
import { PictureInput, type PictureInputHandle } from '../ui/controls/PictureInput';
import { type ChosenPicture, useChosenPicture } from '../profile/editor/use-chosen-picture';
import { useDraftForm } from '../profile/editor/use-draft-form';
import { TextArea } from '../ui/controls/TextArea';
import { TCIcon } from '../ui/look/TCIcon';
import { RefusalNote } from '../ui/RefusalNote';
import type { Bot } from './bots-api';
import { saveBotProfile } from './save-bot-profile';
import styles from './Bots.module.css';

/**
 * Only a filter for the file dialog, which users can often switch off. That is why handlePicture
 * looks at the type of the file again.
 */
const PICTURE_TYPES = 'image/jpeg,image/png,image/webp,image/gif';

interface BotProfileFormProps {
  bot: Bot;
  onSaved: (saved: Partial<Bot>) => void;
  /** Called when everything is saved, or when the user gives up. */
  onClose: () => void;
}

/** Name, description and picture of a bot. */
export function BotProfileForm({ bot, onSaved, onClose }: BotProfileFormProps) {
  const { picture, choose, forget } = useChosenPicture();
  const { fields, change, save, isSaving, isBusy, failure, forgetFailure } = useDraftForm(
    { name: bot.name, description: bot.description },
    {
      send: async (typed) => {
        // The parent gets just the fields that saveBotProfile returns and merges them into its
        // bot. If saving throws, `forget` is not reached, so the chosen picture is still there for
        // another try.
        onSaved(await saveBotProfile(bot, { ...typed, picture: picture?.file }));
        // The form stays open if the user has written meanwhile.
        forget();
      },
      failureTitle: 'Не удалось сохранить профиль бота',
      onClose,
    },
  );
  // Texts can be corrected and saved again at once, but a picture is not uploaded twice.
  const isWaiting = isSaving || (isBusy && picture !== null);
  // Kept apart from `failure`, which belongs to the draft form. An empty string means that there
  // is no fault with the picture.
  const [pictureFault, setPictureFault] = useState('');

  const handlePicture = (file: File) => {
    // Tests the general kind, not the list in PICTURE_TYPES. With text/plain the message appears
    // and `choose` is skipped, so a picture chosen earlier stays; with image/png the old message
    // is cleared and the file is taken.
    const isPicture = file.type.startsWith('image/');
    forgetFailure();
    setPictureFault(isPicture ? '' : 'Выберите изображение');
    if (isPicture) choose(file);
  };
  // A picture fault wins over a failed save, as the note has room for one message.
  const fault = pictureFault || failure;

  return (
    <CardForm onSubmit={save}>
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
      <PictureChooser picture={picture} disabled={isBusy} onPick={handlePicture} />
      <RefusalNote refusal={fault ? { message: fault } : null} />
      <div className={styles.halves}>
        <Btn variant="secondary" size="sm" onClick={onClose}>
          Отмена
        </Btn>
        <Btn type="submit" size="sm" disabled={isWaiting}>
          {isWaiting ? 'Сохранение…' : 'Сохранить'}
        </Btn>
      </div>
    </CardForm>
  );
}

interface PictureChooserProps {
  picture: ChosenPicture | null;
  disabled: boolean;
  onPick: (file: File) => void;
}

function PictureChooser({ picture, disabled, onPick }: PictureChooserProps) {
  // The visible button opens the file dialog through this handle, so the button can show the
  // preview and the file name.
  const input = useRef<PictureInputHandle>(null);
  return (
    <>
      <PictureInput ref={input} label="Загрузить аватар" accept={PICTURE_TYPES} onPick={onPick} />
      <button type="button" className={styles.chooser} disabled={disabled} onClick={() => input.current?.open()}>
        {picture ? <img src={picture.url} alt="Новый аватар бота" /> : <TCIcon name="image" size={20} />}
        <span>{picture?.file.name ?? 'Загрузить аватар'}</span>
      </button>
    </>
  );
}
