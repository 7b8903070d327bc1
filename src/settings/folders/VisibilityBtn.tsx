import { IconBtn } from '../../ui/controls/IconBtn';

interface VisibilityBtnProps {
  name: string;
  isHidden: boolean;
  disabled?: boolean;
  onClick: () => void;
}

/** Hides a list from the tabs above the chats, or shows it again. */
export const VisibilityBtn = ({ name, isHidden, disabled, onClick }: VisibilityBtnProps) => (
  <IconBtn
    icon={isHidden ? 'eye' : 'eye-off'}
    title={isHidden ? 'Показать' : 'Скрыть'}
    aria-label={`${isHidden ? 'Показать' : 'Скрыть'} «${name}»`}
    disabled={disabled}
    onClick={onClick}
  />
);
