/** This module is loaded when the first code block becomes visible. */

import highlighter from 'highlight.js/lib/core';
import bash from 'highlight.js/lib/languages/bash';
import c from 'highlight.js/lib/languages/c';
import cpp from 'highlight.js/lib/languages/cpp';
import csharp from 'highlight.js/lib/languages/csharp';
import css from 'highlight.js/lib/languages/css';
import diff from 'highlight.js/lib/languages/diff';
import go from 'highlight.js/lib/languages/go';
import ini from 'highlight.js/lib/languages/ini';
import java from 'highlight.js/lib/languages/java';
import javascript from 'highlight.js/lib/languages/javascript';
import json from 'highlight.js/lib/languages/json';
import kotlin from 'highlight.js/lib/languages/kotlin';
import php from 'highlight.js/lib/languages/php';
import python from 'highlight.js/lib/languages/python';
import ruby from 'highlight.js/lib/languages/ruby';
import rust from 'highlight.js/lib/languages/rust';
import sql from 'highlight.js/lib/languages/sql';
import swift from 'highlight.js/lib/languages/swift';
import typescript from 'highlight.js/lib/languages/typescript';
import xml from 'highlight.js/lib/languages/xml';
import yaml from 'highlight.js/lib/languages/yaml';
import type { ReactNode } from 'react';
import { runWhenIdle } from '../../platform/browser/idle';
import styles from './CodeBlock.module.css';

const LANGUAGES = {
  javascript,
  typescript,
  json,
  xml,
  css,
  python,
  java,
  cpp,
  c,
  csharp,
  go,
  rust,
  php,
  ruby,
  swift,
  kotlin,
  sql,
  bash,
  yaml,
  ini,
  diff,
};
for (const [name, language] of Object.entries(LANGUAGES)) highlighter.registerLanguage(name, language);
highlighter.configure({ classPrefix: '' });

/** For some texts, the highlighter's time grows with the square of their length. */
const MAX_LENGTH = 5000;
/** The beginning of a code is enough to guess its language. */
const SAMPLE_LENGTH = 600;

/**
 * Code with the colours of its language. Unchanged when the language is unknown. The work is split so that the page
 * stays responsive.
 */
export async function highlightCode(code: string, language = ''): Promise<ReactNode> {
  if (code.length > MAX_LENGTH) return code;
  const name = language.trim().toLowerCase() || (await guessLanguage(code.slice(0, SAMPLE_LENGTH)));
  if (!highlighter.getLanguage(name)) return code;
  await idleMoment();
  const { value, errorRaised } = highlighter.highlight(code, { language: name, ignoreIllegals: true });
  return errorRaised ? code : renderNodes(new DOMParser().parseFromString(`<body>${value}`, 'text/html').body);
}

/** Tries one language at a time, with pauses. The first use of each language takes several milliseconds. */
async function guessLanguage(sample: string): Promise<string> {
  let best = { name: '', relevance: 0 };
  for (const name of Object.keys(LANGUAGES)) {
    await idleMoment();
    const { relevance } = highlighter.highlight(sample, { language: name, ignoreIllegals: false });
    if (relevance > best.relevance) best = { name, relevance };
  }
  return best.name;
}

const idleMoment = () => new Promise<void>((resolve) => runWhenIdle(resolve, 500, 0));

/** The highlighter marks the code up as HTML. Only the texts and classes in there reach the page. */
const renderNodes = ({ childNodes }: Node): ReactNode[] =>
  [...childNodes].map((node, key) =>
    node instanceof Element ? (
      <span key={key} className={styles[node.classList[0] ?? '']}>
        {renderNodes(node)}
      </span>
    ) : (
      node.textContent
    ),
  );
