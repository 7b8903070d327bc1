import { useState } from 'react';
import { useStableCallbacks } from '../../ui/hooks/use-stable-callbacks';
import { unifiedToNative } from '../../ui/look/EmojiPicture';
import { QUICK_EMOJIS, readRecentEmojis, rememberEmoji } from './emoji-data';
import { EmojiButton } from './EmojiButton';
import styles from './EmojiGrid.module.css';
import { EmojiSearch } from './EmojiSearch';
import { EmojiSections } from './EmojiSections';

interface EmojiGridProps {
  onPick: (emoji: string) => void;
  /** Set on phones, where the keyboard would cover the grid. */
  hideSearch?: boolean;
}

/** All emoji, for texts and reactions. */
export function EmojiGrid({ onPick, hideSearch = false }: EmojiGridProps) {
  const [isSearching, setSearching] = useState(false);
  const [recent, setRecent] = useState(readRecentEmojis);

  const { handlePick } = useStableCallbacks({
    handlePick: (unified: string) => {
      const next = rememberEmoji(unified);
      // A recent emoji keeps its place, so that the user can pick it again.
      if (!recent.includes(unified)) setRecent(next);
      setSearching(false);
      onPick(unifiedToNative(unified));
    },
  });
  if (isSearching) return <EmojiSearch onPick={handlePick} onClose={() => setSearching(false)} />;

  return (
    <EmojiSections recent={recent} onPick={handlePick} onSearch={hideSearch ? undefined : () => setSearching(true)}>
      <div className={styles.quick}>
        {QUICK_EMOJIS.map((emoji) => (
          <EmojiButton key={emoji.unified} {...emoji} eager onPick={handlePick} />
        ))}
      </div>
    </EmojiSections>
  );
}
