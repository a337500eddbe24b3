import type { ReactNode } from 'react';
import { PressArea } from '../toolkit/button.tsx';
import { scrollBehavior } from '../toolkit/media_queries.ts';
import styles from './choice.module.css';

interface ChoiceProps<Id> {
  /** What is chosen here, for people who don't see it. */
  label: string;
  /** Shown as they are given. */
  options: ReadonlyArray<readonly [id: Id, label: ReactNode]>;
  current: Id;
  disabled?: boolean;
  /** This one can't be chosen just now. It keeps the keyboard's place: often it was chosen last. */
  busy?: Id;
  /** By which tests find it and, with an option's id behind it, each option. */
  testId?: string;
  onChoose: (id: Id) => void;
}

/** One choice out of a few that stand beside content; they wrap where they don't fit. */
export function ChoiceChips<Id extends string>(props: ChoiceProps<Id>) {
  return <Choice {...props} place={styles.chips} option={styles.chip} />;
}

interface SetProps<Id> extends Pick<ChoiceProps<Id>, 'label' | 'options' | 'disabled'> {
  chosen: readonly Id[];
  onToggle: (id: Id) => void;
}

/** Any number out of a few. */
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

/** One part of a page out of two or three, all equally wide. */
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
    // On a low screen what it shows may begin below the edge: the styles ask for some room there.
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
