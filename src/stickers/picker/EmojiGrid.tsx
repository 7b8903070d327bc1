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
  /** Where the keyboard would take the grid's place. */
  hideSearch?: boolean;
}

/** Every emoji there is, for texts and reactions. */
export function EmojiGrid({ onPick, hideSearch = false }: EmojiGridProps) {
  const [isSearching, setSearching] = useState(false);
  const [recent, setRecent] = useState(readRecentEmojis);

  const { handlePick } = useStableCallbacks({
    handlePick: (unified: string) => {
      const next = rememberEmoji(unified);
      // Who picks one of them again finds it where it was.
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
