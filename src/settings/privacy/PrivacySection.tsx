import { useState } from 'react';
import { askWhoIsSignedIn } from '../../auth/current-user-query';
import { reloadIfUnanswered } from '../../core/api/change-settings';
import { savePrivacy } from '../../core/api/save-settings';
import { switchOf, useSettingsActions } from '../../core/api/use-settings-actions';
import type { PrivacySettings } from '../../core/records/user';
import { privacyChanges, useSettingsStore } from '../../core/stores/settings-store';
import { Card, CardColumns } from '../../ui/controls/Card';
import { LinkRow, SwitchRow } from '../../ui/controls/Rows';
import {
  audiencesOf,
  defaultAudienceOf,
  PRIVACY_FIELDS,
  type PrivacyAudience,
  type PrivacyField,
} from './privacy-fields';
import { PrivacyPicker } from './PrivacyPicker';
import { PublicProfileSwitch } from './PublicProfileSwitch';

/** Chooses who can see the user's data and who can contact the user. */
export function PrivacySection() {
  const actions = useSettingsActions();
  const [openField, setOpenField] = useState<PrivacyField | null>(null);
  const { privacy } = actions;

  const rowOf = (field: PrivacyField) => (
    <LinkRow
      key={field.key}
      icon={field.icon}
      tone={field.tone}
      title={field.label}
      value={audiencesOf(field.key).find(({ value }) => value === audienceOf(field.key, privacy))?.label}
      onClick={() => setOpenField(field)}
    />
  );

  return (
    <CardColumns>
      <Card>
        <PublicProfileSwitch />
        {PRIVACY_FIELDS.slice(0, 4).map(rowOf)}
      </Card>
      <div>
        <Card>{PRIVACY_FIELDS.slice(4).map(rowOf)}</Card>
        <Card>
          <SwitchRow
            icon="check-sq"
            tone="purple"
            title="Отчёты о прочтении"
            note="Собеседники видят синие галочки, когда вы прочитали"
            {...switchOf(actions, 'readReceipts')}
          />
          <SwitchRow
            icon="typing"
            tone="purple"
            title="Индикатор печати"
            note="Показывать, что вы печатаете"
            {...switchOf(actions, 'typingIndicators')}
          />
        </Card>
      </div>
      {openField && privacy && (
        <PrivacyPicker
          key={openField.key}
          field={openField.key}
          label={openField.label}
          value={audienceOf(openField.key, privacy)}
          onSave={saveAudience}
          onClose={() => setOpenField(null)}
        />
      )}
    </CardColumns>
  );
}

const audienceOf = (key: string, privacy: PrivacySettings | null) =>
  (privacy?.[key] ?? defaultAudienceOf(key)) as PrivacyAudience;

/**
 * The screen shows the new choice only after the service has accepted it. Without one, the stored choice is saved again,
 * which another device may just have changed.
 */
async function saveAudience(field: string, choice: PrivacyAudience | null): Promise<void> {
  if (!choice) await askWhoIsSignedIn();
  const value = choice ?? audienceOf(field, useSettingsStore.getState().privacy);
  const saved = await savePrivacy({ [field]: value }).catch((error: unknown) => {
    reloadIfUnanswered(error);
    throw error;
  });
  // An answer that was asked for before the change may still arrive, and must not bring the old choice back.
  privacyChanges.confirm((privacy) => privacy && { ...privacy, [field]: value });
  const { privacy, setPrivacy } = useSettingsStore.getState();
  setPrivacy({ ...privacy, ...saved }); // The answer may be empty.
}
