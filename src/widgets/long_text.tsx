import { type ComponentProps, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import styles from './long_text.module.css';
import { truncateText } from './truncate_text.ts';

interface LongTextProps extends ComponentProps<'p'> {
  text: string;
  /** The approximate number of lines before the text is cut. */
  lines: number;
}

/** A text by a user. Shows only the beginning of a very long one, with a button for the rest. */
export function LongText({ text, lines, ...paragraph }: LongTextProps) {
  const tr = useTr();
  const place = useRef<HTMLParagraphElement>(null);
  const [isOpen, setOpen] = useState(false);
  const beginning = truncateText(text, lines);
  const toggle = () => {
    flushSync(() => setOpen(!isOpen));
    // Scrolls back to the paragraph when the user collapses it from its end.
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
