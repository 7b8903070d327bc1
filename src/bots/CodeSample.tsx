import { Btn } from '../ui/controls/Btn';
import { useCopying } from '../ui/hooks/use-copying';
import styles from './BotApiDocs.module.css';

const COPIED_MS = 1800;

interface CodeSampleProps {
  title: string;
  code: string;
}

/** A code sample with a button that copies it. */
export function CodeSample({ title, code }: CodeSampleProps) {
  const [isCopied, copy] = useCopying(COPIED_MS);
  return (
    <figure className={styles.sample}>
      <figcaption>
        <span>{title}</span>
        <Btn size="sm" variant="soft" onClick={() => copy(code)}>
          {isCopied ? '✓ Скопировано' : 'Копировать'}
        </Btn>
      </figcaption>
      {/* Long lines scroll, also by the keyboard. */}
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex */}
      <pre tabIndex={0} data-selectable-text data-code-scroll>
        <code>{code}</code>
      </pre>
    </figure>
  );
}
