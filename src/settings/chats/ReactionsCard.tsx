/*
 * Shows the two reaction settings as rows, each with a picker that opens below it. Both values
 * live in the extended settings but in different forms: the quick reactions are saved as ids, the
 * double tap as an emoji or NO_REACTION. The quick picker stays open after a change so that
 * several can be chosen, while the double-tap picker closes after one pick.
 */
import { reactionEmoji } from '../../core/reactions';
import type { SettingsActions } from '../../core/api/use-settings-actions';
import { Card } from '../../ui/controls/Card';
import { LinkRow } from '../../ui/controls/Rows';
import { DoubleTapPicker, NO_REACTION } from './DoubleTapPicker';
import { Emojis } from './Emojis';
import { QuickReactionsPicker } from './QuickReactionsPicker';
import type { OpenPanel } from './use-open-panel';

/**
 * These are reaction ids, not emoji, and pass through reactionEmoji before they are shown.
 */
const DEFAULT_REACTIONS = ['like', 'heart', 'fire'];

/** The quick reactions, and the reaction of a double tap. */
export function ReactionsCard({ actions, panel }: { actions: SettingsActions; panel: OpenPanel }) {
  const { settings, updateExtended } = actions;
  // The empty object keeps the destructuring from throwing while the settings are null. Both
  // values are then undefined and the defaults apply.
  const { quickReactions, doubleTapReaction } = settings?.extendedSettings ?? {};
  // A saved empty array is kept, not replaced by the defaults. With [] and no double-tap choice,
  // quick[0] is undefined and the next step ends at 'like'.
  const quick = Array.isArray(quickReactions) ? quickReactions : DEFAULT_REACTIONS;
  // Without a choice, a double tap gives the first reaction of the menu, which is never empty.
  const doubleTap = reactionEmoji(doubleTapReaction || quick[0] || 'like');
  return (
    <Card>
      <LinkRow
        icon="zap"
        tone="purple"
        title="Быстрые реакции"
        note="Реакции в контекстном меню сообщения"
        disabled={!settings}
        isOpen={panel.isOpen('quick-reactions')}
        value={<Emojis list={quick.map(reactionEmoji)} />}
        onClick={() => panel.toggle('quick-reactions')}
      />
      {panel.isOpen('quick-reactions') && (
        <QuickReactionsPicker value={quick} onChange={(ids) => updateExtended('quickReactions', ids)} />
      )}
      <LinkRow
        icon="emoji"
        tone="purple"
        title="Реакция двойным касанием"
        note="Двойной тап (или двойной клик) по сообщению ставит эту реакцию"
        disabled={!settings}
        isOpen={panel.isOpen('double-tap')}
        value={doubleTap === NO_REACTION ? 'Выкл.' : <Emojis list={[doubleTap]} />}
        onClick={() => panel.toggle('double-tap')}
      />
      {panel.isOpen('double-tap') && (
        <DoubleTapPicker
          value={doubleTap}
          onPick={panel.closeAfter((value) => updateExtended('doubleTapReaction', value))}
        />
      )}
    </Card>
  );
}
