import { type ReactNode, useEffect, useRef, useState } from 'react';
import { keepTrying } from '../../core/on-return';
import { useCopying } from '../../ui/hooks/use-copying';
import { TCIcon } from '../../ui/look/TCIcon';
import styles from './CodeBlock.module.css';
import { useNearViewport } from '../media/use-near-viewport';

interface CodeBlockProps {
  code: string;
  /** The language that the author has named. Without one, the language is guessed. */
  language?: string;
}

export function CodeBlock({ code, language }: CodeBlockProps) {
  const block = useRef<HTMLDivElement>(null);
  const isNear = useNearViewport(block);
  const highlighted = useHighlightedCode(code, language, isNear);
  return (
    <div ref={block} className={styles.block} data-selectable-text data-code-scroll>
      <div className={styles.header}>
        {language || 'Код'}
        <CopyButton code={code} />
      </div>
      <pre className={styles.code}>
        <code className={languageClass(language)}>{highlighted}</code>
      </pre>
    </div>
  );
}

/** Accepts only names of languages. Otherwise a sender could apply the app's own classes. */
const languageClass = (language = ''): string | undefined =>
  /^[\w+#-]+$/.test(language) ? `language-${language.toLowerCase()}` : undefined;

/** The code with syntax colours. They are added when the code becomes visible. */
function useHighlightedCode(code: string, language: string | undefined, isVisible: boolean): ReactNode {
  const [highlighted, setHighlighted] = useState<{ code: string; content: ReactNode } | null>(null);

  useEffect(() => {
    if (!isVisible) return;
    let isCurrent = true;
    keepTrying(() => import('./highlight-code'))
      .then(({ highlightCode }) => highlightCode(code, language))
      .then((content) => isCurrent && setHighlighted({ code, content }))
      .catch(() => {}); // Code that cannot be highlighted stays plain.
    return () => {
      isCurrent = false;
    };
  }, [code, language, isVisible]);

  return highlighted?.code === code ? highlighted.content : code;
}

const COPIED_MS = 1600;

function CopyButton({ code }: { code: string }) {
  const [isCopied, copy] = useCopying(COPIED_MS);
  return (
    <button
      type="button"
      title="Копировать код"
      className={styles.copy}
      onClick={(event) => {
        event.preventDefault();
        event.stopPropagation();
        copy(code);
      }}
    >
      <TCIcon name={isCopied ? 'check' : 'copy'} size={12} />
      <span>{isCopied ? 'Скопировано' : 'Копировать'}</span>
    </button>
  );
}
