/*
 * Shows how long the silence still lasts and lets the user pick a new duration. The stored end
 * time goes through formatDndRemaining, and the resulting text also decides whether the silence
 * counts as on. A pick takes the opposite way: its label finds the option, and dndEnd turns the
 * hours into the value to save.
 */
import { useState } from 'react';
import type { SettingsActions } from '../../core/api/use-settings-actions';
import { Card } from '../../ui/controls/Card';
import { OptionList } from '../../ui/controls/OptionList';
import { LinkRow } from '../../ui/controls/Rows';
import { useMinute } from '../../ui/hooks/use-minute';
import { DND_OFF, DND_OPTIONS, dndEnd, formatDndRemaining } from './do-not-disturb';

/**
 * The label doubles as the value, so labels have to be unique: handlePick takes the first match.
 */
const OPTIONS = DND_OPTIONS.map(({ label }) => ({ value: label, label }));

/** Silences all notifications for a time. */
export function DoNotDisturbCard({ actions: { settings, updateExtended } }: { actions: SettingsActions }) {
  const [isOpen, setIsOpen] = useState(false);
  useMinute();
  const remaining = formatDndRemaining(settings?.extendedSettings?.doNotDisturbUntil);
  // No duration is marked while the silence is on, because only its end is stored and not the
  // option that was picked. When it is off, the first option is marked.
  const isOn = remaining !== DND_OFF;

  const handlePick = (picked: string) => {
    const option = DND_OPTIONS.find(({ label }) => label === picked);
    if (option) updateExtended('doNotDisturbUntil', dndEnd(option.hours));
    setIsOpen(false);
  };

  return (
    <Card>
      <LinkRow
        icon="mute"
        tone="purple"
        title="Режим тишины"
        note={remaining}
        value={isOn && 'Вкл'}
        isOpen={isOpen}
        disabled={!settings}
        onClick={() => setIsOpen(!isOpen)}
      />
      {isOpen && (
        <OptionList
          label="Режим тишины"
          options={OPTIONS}
          value={isOn ? '' : (DND_OPTIONS[0]?.label ?? '')}
          onPick={handlePick}
        />
      )}
    </Card>
  );
}
