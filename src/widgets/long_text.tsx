import { type ComponentProps, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import styles from './long_text.module.css';
import { beginningOf } from './text_beginning.ts';

interface LongTextProps extends ComponentProps<'p'> {
  text: string;
  /** About how many lines one sees of it at first. */
  lines: number;
}

/** What somebody has written. Of a very long text one sees the beginning, and the rest when one asks for it. */
export function LongText({ text, lines, ...paragraph }: LongTextProps) {
  const tr = useTr();
  const place = useRef<HTMLParagraphElement>(null);
  const [isOpen, setOpen] = useState(false);
  const beginning = beginningOf(text, lines);
  const toggle = () => {
    flushSync(() => setOpen(!isOpen));
    // Whoever folds it from its end would find themselves somewhere else.
    if (isOpen) place.current?.scrollIntoView({ block: 'nearest' });
  };
  return (
    <>
      <p ref={place} {...paragraph}>
        {isOpen ? text : (beginning ?? text)}
      </p>
      {beginning !== undefined && (
        <Button className={styles.more} size="small" aria-expanded={isOpen} onClick={toggle}>
          {isOpen ? tr('Ver menos') : tr('Ver mais')}
        </Button>
      )}
    </>
  );
}
