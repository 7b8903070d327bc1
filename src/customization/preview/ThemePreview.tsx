/*
 * Draws the sample app inside an iframe, whose document has a root element and theme tokens of its
 * own. Once the frame is attached, its document gets the page's styles and a container, and a
 * portal then renders the app into that container. The container is kept in state, so a replaced
 * document moves the portal and makes the theme effect run again. The chat and messages live in
 * PreviewApp and survive a change of screen.
 */
import { type KeyboardEvent, type MouseEvent, useCallback, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { cn } from '../../ui/cn';
import { Tabs } from '../../ui/controls/Tabs';
import type { ThemeMode } from '../root-theme';
import { applyUserTheme } from '../user-theme';
import { mirrorStyles } from './mirror-styles';
import { PreviewChat } from './PreviewChat';
import { PreviewElements } from './PreviewElements';
import { PreviewList } from './PreviewList';
import { THEME_PREVIEW_MESSAGES, THEME_PREVIEW_PEER } from './theme-preview-data';
import styles from './ThemePreview.module.css';

interface ThemePreviewProps {
  mode: ThemeMode;
  /** The values that the theme changes, by token. */
  overrides: Record<string, string>;
  /** Fills the available height. */
  full?: boolean;
  onEscape?: () => void;
}

/** A small copy of the app. It is drawn in its own document, so that the page around it keeps its theme. */
export function ThemePreview({ mode, overrides, full = false, onEscape }: ThemePreviewProps) {
  const [container, setContainer] = useState<HTMLElement | null>(null);

  // The callback must stay the same between renders. With a new one each time, React would detach
  // and attach the frame on every render and rebuild its contents.
  const connect = useCallback((frame: HTMLIFrameElement) => {
    let target: Document | null = null;
    let leave = () => {};
    const enter = () => {
      // A load event may come for the document that is already in use, and a second container in
      // it would discard the first one's state.
      if (!frame.contentDocument || frame.contentDocument === target) return;
      leave();
      target = frame.contentDocument;
      const { root, stop } = prepareDocument(target);
      setContainer(root);
      leave = stop;
    };
    enter();
    // Some browsers replace the document of the frame after it has loaded.
    frame.addEventListener('load', enter);
    // React calls this when the frame goes away. Clearing the container also removes the portal,
    // which would otherwise point into a document that is no longer prepared.
    return () => {
      frame.removeEventListener('load', enter);
      leave();
      setContainer(null);
    };
  }, []);

  // A layout effect sets the tokens before the paint, so a new container doesn't flash in another
  // theme.
  useLayoutEffect(() => {
    if (container) applyPreviewTheme(container.ownerDocument.documentElement, mode, overrides);
  }, [container, mode, overrides]);

  return (
    <>
      <iframe ref={connect} title="Таво.Чат — предпросмотр темы" className={cn(styles.frame, full && styles.full)} />
      {container && createPortal(<PreviewApp onEscape={onEscape} />, container)}
    </>
  );
}

/** Gives an empty document the page's styles and an element to draw in. */
function prepareDocument(target: Document): { root: HTMLElement; stop: () => void } {
  target.documentElement.lang = 'ru';
  // Set on the root element, this makes rem lengths in the frame follow the theme's medium font
  // size.
  target.documentElement.style.fontSize = 'var(--font-size-md)';
  target.body.style.margin = '0';
  const stopMirroring = mirrorStyles(target);
  const root = target.body.appendChild(target.createElement('div'));
  const stop = () => {
    stopMirroring();
    root.remove();
  };
  return { root, stop };
}

/**
 * The overrides are filed under the current mode alone, since the preview shows one mode at a
 * time. The preset is fixed to "user", whatever the page itself uses.
 */
function applyPreviewTheme(root: HTMLElement, mode: ThemeMode, overrides: Record<string, string>): void {
  Object.assign(root.dataset, { theme: mode, themePreset: 'user' });
  root.style.colorScheme = mode;
  applyUserTheme(root, { [mode]: overrides }, mode, true);
}

const SCREENS = [
  { id: 'chat', label: 'Переписка' },
  { id: 'list', label: 'Чаты' },
  { id: 'elements', label: 'Элементы' },
];

function PreviewApp({ onEscape }: Pick<ThemePreviewProps, 'onEscape'>) {
  const [screenId, setScreenId] = useState('chat');
  const [chat, setChat] = useState(THEME_PREVIEW_PEER);
  const [messages, setMessages] = useState(THEME_PREVIEW_MESSAGES);

  const handleKeyDown = (event: KeyboardEvent) => {
    // React events bubble through a portal to its React parents, so the frame alone wouldn't hold
    // them back.
    event.stopPropagation(); // The page around the preview has its own shortcuts.
    if (event.key === 'Escape') onEscape?.();
  };
  const handleClick = (event: MouseEvent) => {
    // Catches links during capture, before the handlers of the sample app, and closest also finds
    // a link around the pressed element. The target is cast because an instanceof test against
    // this window's Element fails for nodes of the frame.
    if ((event.target as Element).closest('a')) event.preventDefault();
  };

  return (
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions -- it only keeps presses inside
    <div className={styles.app} onKeyDown={handleKeyDown} onClickCapture={handleClick}>
      <Tabs label="Экран предпросмотра" tabs={SCREENS} activeId={screenId} onPick={setScreenId} />
      {screenId === 'chat' && (
        <PreviewChat chat={chat} messages={messages} onWrite={setMessages} onBack={() => setScreenId('list')} />
      )}
      {screenId === 'list' && (
        <PreviewList
          onOpen={(opened) => {
            setChat(opened);
            setScreenId('chat');
          }}
        />
      )}
      {screenId === 'elements' && <PreviewElements />}
    </div>
  );
}
