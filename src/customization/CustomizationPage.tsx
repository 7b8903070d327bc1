/*
 * Decides which of four views the user gets: the theme editor, a loading notice, the first
 * question or the full set of cards. The stored block is read from the settings and normalized for
 * the cards. Changes from the cards, the first question and the reset button all run through the
 * same save function, which turns them into a patch of the settings.
 */
import { useState } from 'react';
import { useSettingsActions } from '../core/api/use-settings-actions';
import { customizationPatch, defaultCustomization, normalizeCustomization } from '../core/stores/customization';
import { Btn } from '../ui/controls/Btn';
import { Card, CardColumns } from '../ui/controls/Card';
import { Notice } from '../ui/controls/Notice';
import { LinkRow, Row } from '../ui/controls/Rows';
import { late } from '../ui/layers/late';
import { BottomBarCard } from './BottomBarCard';
import { ContextMenusCard } from './ContextMenusCard';
import { FirstCustomization } from './FirstCustomization';
import type { CustomizationChange } from './menu-switches';
import { SettingsSectionsCard } from './SettingsSectionsCard';
import { ThemeChoice } from './ThemeChoice';
import { useFreshCustomization } from './use-fresh-customization';
import styles from './Customization.module.css';

/**
 * Loaded only when needed, so the editor's code does not burden those who never open it.
 */
const ThemeEditorPage = late(() => import('./ThemeEditorPage').then((module) => module.ThemeEditorPage));

interface CustomizationPageProps {
  /** Called after the first question. `manual` is true when the user wants to set everything by hand. */
  onCustomizationChoice?: (manual: boolean) => void;
}

/** Lets users change the look of the app and hide what they don't need. Every change applies at once. */
export function CustomizationPage({ onCustomizationChoice }: CustomizationPageProps) {
  const { settings, updateSetting, isSaving } = useSettingsActions();
  useFreshCustomization();
  const [isEditing, setEditing] = useState(false);
  // Kept apart from the normalized block, because the first question depends on what was really
  // stored, which may be nothing.
  const stored = settings?.extendedSettings?.customization;
  const block = normalizeCustomization(stored);
  // Takes a function from block to block and not a finished block, so the cards need not hold the
  // newest settings.
  const save = (change: CustomizationChange) => updateSetting(customizationPatch(change));

  // Must stay below the hooks: React needs them to run in the same order at each rendering,
  // whichever view is returned.
  if (isEditing) return <ThemeEditorPage onBack={() => setEditing(false)} />;
  // A choice made before the settings are loaded would overwrite the choices from the user's other devices.
  if (!settings) return <Notice state="loading" icon="brush" />;
  if (!stored?.configured) {
    return (
      <FirstCustomization
        onChoose={(choice, isManual) => {
          // The choice is handed over for saving before the caller hears of it, since the caller
          // may then leave this page. Nothing waits for the answer.
          save(choice);
          onCustomizationChoice?.(isManual);
        }}
      />
    );
  }
  // The reset button passes the default change itself, the same one that the first question offers
  // for keeping everything.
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
            onClick={() => setEditing(true)}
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
          onClick={() => save(defaultCustomization)}
        >
          {isSaving ? 'Сохраняем...' : 'Вернуть все пункты'}
        </Btn>
      </div>
    </CardColumns>
  );
}
