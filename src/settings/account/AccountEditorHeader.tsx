import { hasBackHandler } from '../../platform/back-handlers';
import { ScreenHeader } from '../../ui/controls/ScreenHeader';
import { useBackHandler } from '../../ui/hooks/use-back-handler';
import { useEscapeKey } from '../../ui/hooks/use-escape-key';
import settings from '../Settings.module.css';

interface AccountEditorHeaderProps {
  title: string;
  onBack: () => void;
}

/** The header of a page inside the account section, in place of the section's own. "Back" leads to the section. */
export function AccountEditorHeader({ title, onBack }: AccountEditorHeaderProps) {
  useBackHandler(onBack, { layer: 'pane' });
  // Before the settings themselves take the key.
  useEscapeKey(() => (hasBackHandler() ? false : onBack()), { capture: true });
  return (
    <div className={settings.innerHeader}>
      <ScreenHeader title={title} barClassName={settings.head} backPlacement="actions" onBack={onBack} />
    </div>
  );
}
