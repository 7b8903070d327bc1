/*
 * Edits six public contact links in one form with one save. The draft starts from the stored
 * links, and on submit the typed fields are laid over the latest ones before all six are posted
 * together. Links changed elsewhere in the meantime therefore survive, unless the user typed in
 * the same field.
 */
import type { SocialLinks } from '../../core/records/user';
import { Btn } from '../../ui/controls/Btn';
import { CardForm } from '../../ui/controls/Card';
import { Input } from '../../ui/controls/Input';
import { changeLatestUser } from '../change-own-user';
import { postProfileForm } from '../profile-service-api';
import type { ProfileFormProps } from './ProfileAppearanceForm';
import { useDraft } from './use-draft';

const LINKS = [
  { field: 'telegram', type: 'url', label: 'Telegram URL', placeholder: 'https://telegram.example/imya' },
  { field: 'vk', type: 'url', label: 'VK URL', placeholder: 'https://vk.example/imya' },
  { field: 'email', type: 'email', label: 'Email для связи', placeholder: 'imya@example.com' },
  { field: 'website', type: 'url', label: 'Сайт', placeholder: 'https://example.com' },
  { field: 'setka', type: 'url', label: 'Сетка URL', placeholder: 'https://setka.example/imya' },
  { field: 'phone', type: 'tel', label: 'Публичный телефон', placeholder: '+79998887766' },
] as const;

/**
 * Lies beneath the stored links wherever they are read, so a link that is absent there becomes an
 * empty string in the inputs and in the request.
 */
const NONE: SocialLinks = { telegram: '', vk: '', email: '', website: '', setka: '', phone: '' };

/** The user's pages on other websites. Everybody can see them. */
export function ProfileLinksForm({ user, isSaving, save }: ProfileFormProps) {
  const { fields, typed, change, settle } = useDraft({ ...NONE, ...user.social }, isSaving);

  const handleSave = async () => {
    // If the user typed only telegram while vk was changed on another device, the request carries
    // both new values. The service's form has shorter names for two fields: telegram goes out as
    // tg and website as site.
    const send = () =>
      changeLatestUser(
        (latest) => ({ social: { ...NONE, ...latest.social, ...typed } }),
        ({ social: { telegram: tg, vk, email, website: site, setka, phone } }) =>
          postProfileForm('/edit/socialNetwork', { tg, vk, email, site, setka, phone }),
      );
    const isSaved = await save(send, typed);
    // After a failed save the typed links stay in the draft.
    if (isSaved) settle(typed);
  };

  return (
    <CardForm onSubmit={() => void handleSave()}>
      {LINKS.map(({ field, ...input }) => (
        <Input
          key={field}
          {...input}
          value={fields[field]}
          onChange={(event) => change({ [field]: event.target.value })}
        />
      ))}
      <Btn type="submit" disabled={isSaving(typed)}>
        Сохранить ссылки
      </Btn>
    </CardForm>
  );
}
