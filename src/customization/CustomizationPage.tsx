import { useState } from 'react';
import { useSettingsActions } from '../core/api/use-settings-actions';
import type { Customization } from '../core/records/user';
import { defaultCustomization, normalizeCustomization } from '../core/stores/customization';
import { useAuthStore } from '../core/stores/auth-store';
import { Btn } from '../ui/controls/Btn';
import { Card, CardColumns } from '../ui/controls/Card';
import { Notice } from '../ui/controls/Notice';
import { LinkRow, Row } from '../ui/controls/Rows';
import { late } from '../ui/layers/late';
import { BottomBarCard } from './BottomBarCard';
import { ContextMenusCard } from './ContextMenusCard';
import { FirstCustomization } from './FirstCustomization';
import { SettingsSectionsCard } from './SettingsSectionsCard';
import { ThemeChoice } from './ThemeChoice';
import { useFreshCustomization } from './use-fresh-customization';
import styles from './Customization.module.css';

const ThemeEditorPage = late(() => import('./ThemeEditorPage').then((module) => module.ThemeEditorPage));

export interface CustomizationPageProps {
  /** After the first question of all; true when the user goes on by hand. */
  onCustomizationChoice?: (manual: boolean) => void;
}

/** Where people give the app its look, and take away what they don't need. Every change counts at once. */
export function CustomizationPage({ onCustomizationChoice }: CustomizationPageProps) {
  const { settings, updateExtended, isSaving } = useSettingsActions();
  useFreshCustomization();
  const userId = useAuthStore((state) => state.user?.id);
  // The editor belongs to whoever has opened it.
  const [editorOwner, setEditorOwner] = useState<string | null>(null);
  const stored = settings?.extendedSettings?.customization;
  const block = normalizeCustomization(stored);
  const save = (customization: Customization) => updateExtended('customization', customization);

  if (editorOwner && editorOwner === userId) return <ThemeEditorPage onBack={() => setEditorOwner(null)} />;
  // A choice made before they are there would take the place of what the user has on other devices.
  if (!settings) return <Notice state="loading" icon="brush" />;
  if (!stored?.configured) {
    return (
      <FirstCustomization
        onChoose={(chosen, isManual) => {
          save(chosen);
          onCustomizationChoice?.(isManual);
        }}
      />
    );
  }
  return (
    <CardColumns>
      <div>
        <Card>
          <Row icon="brush" title="Цветовая тема" note="Выберите палитру" />
          <div className={styles.themes}>
            <ThemeChoice />
          </div>
          <LinkRow
            icon="edit"
            tone="neutral"
            title="Конструктор темы"
            note="Настройте цвета, шрифты и тени"
            onClick={() => setEditorOwner(userId ?? null)}
          />
        </Card>
        <BottomBarCard block={block} isSaving={isSaving} onChange={save} />
      </div>
      <div>
        <SettingsSectionsCard block={block} onChange={save} />
        <ContextMenusCard block={block} onChange={save} />
        <Btn
          variant="secondary"
          icon="refresh"
          className={styles.reset}
          disabled={isSaving}
          onClick={() => save(defaultCustomization())}
        >
          {isSaving ? 'Сохраняем...' : 'Вернуть все пункты'}
        </Btn>
      </div>
    </CardColumns>
  );
}
