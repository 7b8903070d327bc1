import { useState } from 'react';
import {
  canHaveRelationshipPartner,
  normalizeBirthDate,
  normalizeRelationshipStatus,
  RELATIONSHIP_STATUS_OPTIONS,
} from '../../core/records/profile-details';
import type { User } from '../../core/records/user';
import { useToastIfLeft } from '../../ui/layers/refusals';
import { messageOf } from '../../core/api/api-errors';
import { patchOwnProfile } from '../../core/api/save-settings';
import { Btn } from '../../ui/controls/Btn';
import { Card, CardForm } from '../../ui/controls/Card';
import { Subpage } from '../../ui/controls/PageFrame';
import { RefusalNote } from '../../ui/RefusalNote';
import { Input } from '../../ui/controls/Input';
import { Select } from '../../ui/controls/Select';
import { changeLatestUser } from '../../profile/change-own-user';
import { useDraft } from '../../profile/editor/use-draft';
import { PartnerField } from './PartnerField';
import styles from './Account.module.css';

interface PersonalDetailsFormProps {
  user: User;
  onClose: () => void;
}

/** Relationship and birth date. */
export function PersonalDetailsForm({ user, onClose }: PersonalDetailsFormProps) {
  const { fields: details, typed, change: changeDetails } = useDraft(readDetails(user));
  const [error, setError] = useState('');
  const [isSaving, setSaving] = useState(false);
  const toastIfLeft = useToastIfLeft();
  const hasPartner = canHaveRelationshipPartner(details.status);

  const change = (patch: Partial<PersonalDetails>) => {
    changeDetails(patch);
    setError('');
  };
  const handleStatus = (value: string) => {
    const status = normalizeRelationshipStatus(value);
    change({ status, ...(!canHaveRelationshipPartner(status) && NOBODY) });
  };
  const handleSave = async (form: HTMLFormElement) => {
    // A half-typed date has no value, but the user does not want to delete the date.
    const isDateBroken = !form.checkValidity();
    const objection = isDateBroken ? WRONG_DATE : findObjection(details);
    if (objection) return setError(objection);
    setSaving(true);
    try {
      await savePersonalDetails(typed);
      onClose();
    } catch (failure) {
      setError(messageOf(failure, 'Ошибка сохранения'));
      toastIfLeft('Не удалось сохранить личные данные', failure);
      setSaving(false);
    }
  };

  return (
    <Subpage title="Личные данные" onBack={onClose}>
      <Card>
        <CardForm onSubmit={(form) => void handleSave(form)}>
          <Select
            label="Семейное положение"
            value={details.status}
            onChange={(event) => handleStatus(event.target.value)}
          >
            {RELATIONSHIP_STATUS_OPTIONS.map((status) => (
              <option key={status}>{status}</option>
            ))}
          </Select>
          {hasPartner && (
            <PartnerField
              name={details.partnerName}
              isPicked={details.partnerId !== ''}
              onChange={(partnerId, partnerName) => change({ partnerId, partnerName })}
            />
          )}
          <Input
            type="date"
            label="Дата рождения"
            value={details.birthDate}
            onChange={(event) => change({ birthDate: event.target.value })}
          />
          <RefusalNote refusal={error ? { message: error } : null} />
          <div className={styles.buttons}>
            <Btn size="sm" type="submit" disabled={isSaving}>
              {isSaving ? 'Сохранение...' : 'Сохранить'}
            </Btn>
            <Btn size="sm" variant="soft" onClick={onClose}>
              Отмена
            </Btn>
          </div>
        </CardForm>
      </Card>
    </Subpage>
  );
}

type PersonalDetails = {
  status: string;
  /** Empty until the user chooses somebody from the list. */
  partnerId: string;
  partnerName: string;
  birthDate: string;
};

const NOBODY = { partnerId: '', partnerName: '' };
const WRONG_DATE = 'Укажите дату в формате ДД.ММ.ГГГГ';

const readDetails = (user: User): PersonalDetails => ({
  status: normalizeRelationshipStatus(user.relationshipStatus),
  partnerId: user.relationshipPartnerUserId ?? '',
  partnerName: user.relationshipPartner ?? '',
  birthDate: normalizeBirthDate(user.birthDate),
});

function findObjection({ partnerId, partnerName, birthDate }: PersonalDetails): string | undefined {
  if (birthDate && !normalizeBirthDate(birthDate)) return WRONG_DATE;
  return partnerName.trim() && !partnerId ? 'Выберите пользователя из списка' : undefined;
}

const savePersonalDetails = (typed: Partial<PersonalDetails>): Promise<void> =>
  changeLatestUser(
    (latest) => {
      const { status, partnerId, partnerName, birthDate } = { ...readDetails(latest), ...typed };
      return {
        relationshipStatus: status,
        relationshipPartnerUserId: partnerId || undefined,
        relationshipPartner: partnerId ? partnerName.trim() : undefined,
        birthDate: normalizeBirthDate(birthDate),
      };
    },
    ({ relationshipStatus, relationshipPartnerUserId = null, birthDate }) =>
      patchOwnProfile({ relationshipStatus, relationshipPartnerUserId, birthDate }),
  );
