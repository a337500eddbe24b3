import type { FormEvent, ReactNode } from 'react';
import type { LivePreparation } from './live_preparation.ts';

interface PreparationFormProps {
  className?: string;
  children: ReactNode;
}

/** A form that only its button submits. Enter must not start a live by accident. */
export function PreparationForm({ className, children }: PreparationFormProps) {
  const finishTyping = (event: FormEvent) => {
    event.preventDefault();
    dismissFocus();
  };
  return (
    <form className={className} onSubmit={finishTyping} noValidate>
      {children}
    </form>
  );
}

/** Starts the live. If a field is invalid, focuses the first one. */
export async function startFrom({ form }: HTMLButtonElement, preparation: LivePreparation): Promise<void> {
  dismissFocus();
  await preparation.start();
  form?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
}

function dismissFocus(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}
