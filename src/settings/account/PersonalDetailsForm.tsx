/*
 * Edits relationship status, partner and birth date as one draft. `readDetails` turns the user
 * record into form values, `findObjection` checks them on submit, and `savePersonalDetails` lays
 * the typed fields over the latest user before sending. Objections found here and failures of a
 * save share one note above the buttons.
 */
import { useState } from 'react';
import {
  canHaveRelationshipPartner,
  normalizeBirthDate,
  normalizeRelationshipStatus,
  RELATIONSHIP_STATUS_OPTIONS,
} from '../../core/records/profile-details';
import type { User } from '../../core/records/user';
import { patchOwnProfile } from '../../core/api/save-settings';
import { Btn } from '../../ui/controls/Btn';
import { Card, CardForm } from '../../ui/controls/Card';
import { Subpage } from '../../ui/layers/Subpage';
import { RefusalNote } from '../../ui/RefusalNote';
import { Input } from '../../ui/controls/Input';
import { Select } from '../../ui/controls/Select';
import { changeLatestUser } from '../../profile/change-own-user';
import { useDraftForm } from '../../profile/editor/use-draft-form';
import { PartnerField } from './PartnerField';
import styles from './Account.module.css';

interface PersonalDetailsFormProps {
  user: User;
  onClose: () => void;
}

/** Relationship and birth date. */
export function PersonalDetailsForm({ user, onClose }: PersonalDetailsFormProps) {
  const form = useDraftForm(readDetails(user), {
    send: savePersonalDetails,
    failureTitle: 'Не удалось сохранить личные данные',
    onClose,
  });
  const { fields: details, save, isSaving, failure } = form;
  /** What is wrong with the details. */
  const [objection, setObjection] = useState<string>();
  const hasPartner = canHaveRelationshipPartner(details.status);

  // Edits go through this wrapper and not straight to `form.change`, so that an objection to the
  // earlier values disappears as soon as one of them changes.
  const change = (patch: Partial<PersonalDetails>) => {
    form.change(patch);
    setObjection(undefined);
  };
  // A status that can't have a partner clears the partner in the same patch. Otherwise the name
  // would stay in the draft while its field is hidden. For the other statuses the spread value is
  // `false`, which adds nothing.
  const handleStatus = (value: string) => {
    const status = normalizeRelationshipStatus(value);
    change({ status, ...(!canHaveRelationshipPartner(status) && NOBODY) });
  };
  const handleSave = (element: HTMLFormElement) => {
    // A half-typed date has no value, but the user does not want to delete the date.
    const found = element.checkValidity() ? findObjection(details) : WRONG_DATE;
    // Also runs with undefined, which removes an earlier objection once the check passes.
    setObjection(found);
    if (!found) save();
  };
  // An objection to the current input takes precedence over the failure of an earlier save.
  const fault = objection ?? failure;

  return (
    <Subpage title="Личные данные" onBack={onClose}>
      <Card>
        <CardForm onSubmit={handleSave}>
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
          <RefusalNote refusal={fault ? { message: fault } : null} />
          <div className={styles.pair}>
            <Btn type="submit" disabled={isSaving}>
              {isSaving ? 'Сохранение...' : 'Сохранить'}
            </Btn>
            <Btn variant="soft" onClick={onClose}>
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
  /**
   * The raw text of the field, which may be half a name as long as `partnerId` is empty.
   */
  partnerName: string;
  birthDate: string;
};

/**
 * Id and name are cleared together, since a name without an id would count as an unchosen partner.
 */
const NOBODY = { partnerId: '', partnerName: '' };
const WRONG_DATE = 'Укажите дату в формате ДД.ММ.ГГГГ';

const readDetails = (user: User): PersonalDetails => ({
  status: normalizeRelationshipStatus(user.relationshipStatus),
  partnerId: user.relationshipPartnerUserId ?? '',
  partnerName: user.relationshipPartner ?? '',
  birthDate: normalizeBirthDate(user.birthDate),
});

/**
 * Returns the first problem, the date before the partner, or undefined when the details can be
 * saved. An empty date passes, because that is how a user removes it. The text "Ан" with no id is
 * refused if the status allows a partner, while a blank name passes and is saved as nobody.
 */
function findObjection({ status, partnerId, partnerName, birthDate }: PersonalDetails): string | undefined {
  if (birthDate && !normalizeBirthDate(birthDate)) return WRONG_DATE;
  const isPartnerUnknown = canHaveRelationshipPartner(status) && partnerName.trim() && !partnerId;
  return isPartnerUnknown ? 'Выберите пользователя из списка' : undefined;
}

/**
 * The first callback builds the new user and the second sends the patch made from it. If only the
 * birth date was typed, status and partner come from `latest` and not from this page's older copy.
 */
async function savePersonalDetails(typed: Partial<PersonalDetails>): Promise<void> {
  await changeLatestUser(
    (latest) => {
      const { status, partnerId, partnerName, birthDate } = { ...readDetails(latest), ...typed };
      // Another device may have chosen a status without a partner.
      const hasPartner = partnerId !== '' && canHaveRelationshipPartner(status);
      // An absent partner is undefined in the user record, but the second callback's default turns
      // the id into null, so the request states explicitly that there is none.
      return {
        relationshipStatus: status,
        relationshipPartnerUserId: hasPartner ? partnerId : undefined,
        relationshipPartner: hasPartner ? partnerName.trim() : undefined,
        birthDate: normalizeBirthDate(birthDate),
      };
    },
    ({ relationshipStatus, relationshipPartnerUserId = null, birthDate }) =>
      patchOwnProfile({ relationshipStatus, relationshipPartnerUserId, birthDate }),
  );
}
