/*
 * Shows the text fields of a business profile as controlled inputs. Each input reports only its
 * own field; the parent merges it into the profile, and the new value comes back through the
 * props. Texts are passed on exactly as typed, without trimming or checking.
 */
import type { ChangeEvent } from 'react';
import { Card } from '../ui/controls/Card';
import { Input } from '../ui/controls/Input';
import { TextArea } from '../ui/controls/TextArea';
import type { BusinessProfile } from './business-draft';
import styles from './Business.module.css';

interface BusinessProfileCardProps {
  profile: BusinessProfile;
  onChange: (fields: Partial<BusinessProfile>) => void;
}

export function BusinessProfileCard({ profile, onChange }: BusinessProfileCardProps) {
  // The props that tie an input to one field. Typing "7" into an empty phone field calls onChange
  // with { phone: '7' } and nothing else, so the parent has to merge the object and not put it in
  // place of the profile.
  const field = (name: keyof BusinessProfile) => ({
    value: profile[name],
    onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => onChange({ [name]: target.value }),
  });
  return (
    <Card>
      <div className={styles.fields}>
        <TextArea
          label="Описание / Введение"
          rows={3}
          className={styles.lines3}
          placeholder="Коротко о вашем бизнесе — видно до начала чата"
          {...field('description')}
        />
        <Input clearable label="Категория" placeholder="Например: Кафе, IT-компания, Магазин" {...field('category')} />
        <Input clearable label="Адрес" icon="map" placeholder="ул. Примерная, 1, Москва" {...field('address')} />
        <Input clearable label="Телефон" icon="phone" type="tel" placeholder="+7 (000) 000-00-00" {...field('phone')} />
        <Input
          clearable
          label="Веб-сайт"
          icon="globe"
          type="url"
          placeholder="https://example.com"
          {...field('website')}
        />
      </div>
    </Card>
  );
}
