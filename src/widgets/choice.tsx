import type { ReactNode } from 'react';
import { PressArea } from '../toolkit/button.tsx';
import { scrollBehavior } from '../toolkit/media_queries.ts';
import styles from './choice.module.css';

interface ChoiceProps<Id> {
  /** The accessible name of the whole choice. */
  label: string;
  /** The labels are already translated. */
  options: ReadonlyArray<readonly [id: Id, label: ReactNode]>;
  current: Id;
  disabled?: boolean;
  /** This option can't be chosen at the moment. It isn't disabled, because it would lose the focus. */
  busy?: Id;
  /** The test id of the whole choice, and the prefix of its options' test ids. */
  testId?: string;
  onChoose: (id: Id) => void;
}

/** A single choice from a few chips, which wrap to several rows. */
export function ChoiceChips<Id extends string>(props: ChoiceProps<Id>) {
  return <Choice {...props} place={styles.chips} option={styles.chip} />;
}

interface SetProps<Id> extends Pick<ChoiceProps<Id>, 'label' | 'options' | 'disabled'> {
  chosen: readonly Id[];
  onToggle: (id: Id) => void;
}

/** A multiple choice from a few chips. */
export function ChipSet<Id extends string>({ label, options, chosen, disabled, onToggle }: SetProps<Id>) {
  return (
    <fieldset className={styles.chips} aria-label={label}>
      {options.map(([id, text]) => (
        <PressArea
          key={id}
          className={styles.chip}
          aria-pressed={chosen.includes(id)}
          disabled={disabled}
          onClick={() => onToggle(id)}
        >
          {text}
        </PressArea>
      ))}
    </fieldset>
  );
}

/** Switches between two or three parts of a page. All segments have the same width. */
export function Segments<Id extends string>(props: ChoiceProps<Id>) {
  return <Choice {...props} place={styles.segments} option={styles.segment} />;
}

interface Look {
  place: string | undefined;
  option: string | undefined;
}

function Choice<Id extends string>({
  label,
  options,
  current,
  disabled,
  busy,
  testId,
  onChoose,
  place,
  option,
}: ChoiceProps<Id> & Look) {
  const choose = (id: Id, chosen: Element) => {
    onChoose(id);
    // On a low screen, the content of the chosen part may be below the fold. `scroll-margin` in the styles reveals some
    // of it.
    chosen.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: scrollBehavior() });
  };
  return (
    <fieldset className={place} aria-label={label} data-testid={testId}>
      {options.map(([id, text]) => (
        <PressArea
          key={id}
          className={option}
          aria-pressed={id === current}
          data-testid={testId && `${testId}-${id}`}
          disabled={disabled}
          aria-disabled={id === busy || undefined}
          onClick={id === busy ? undefined : (event) => choose(id, event.currentTarget)}
        >
          {text}
        </PressArea>
      ))}
    </fieldset>
  );
}
