import { type RefObject, useEffect, useLayoutEffect } from 'react';
import { lazyComponent } from '../toolkit/lazy_component.tsx';
import type { PageNavigator } from '../toolkit/navigator.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { OrvikDarkSurface } from '../widgets/always_dark.tsx';
import type { ChatCallController } from './call_controller.ts';
import { ringWithCalls } from './call_ring.ts';
import styles from './chat_call_host.module.css';

const CallScreen = lazyComponent(() => import('./call_screen.tsx').then((file) => file.CallScreen));

interface ChatCallHostProps {
  calls: ChatCallController;
  navigator: PageNavigator;
  /** The element that contains the app's pages. */
  pages: RefObject<HTMLElement | null>;
}

/**
 * Restores the focus after a call. It is read as early as possible, because the call button is disabled at once and
 * loses the focus.
 */
function keepFocus(calls: ChatCallController): () => void {
  let before: Element | null | undefined;
  return calls.subscribe(() => {
    const isCalling = calls.busy || calls.call !== undefined;
    if (isCalling) before ??= document.activeElement;
    else if (before) {
      const element = before;
      before = undefined;
      // Wait until the pages are no longer `inert`.
      requestAnimationFrame(() => element instanceof HTMLElement && element.focus({ preventScroll: true }));
    }
  });
}

/** Shows the call over the whole app. While it is shown, the pages below are `inert`. */
export function ChatCallHost({ calls, navigator, pages }: ChatCallHostProps) {
  const hasCall = useSelect(calls, (calls) => calls.call !== undefined);
  useLayoutEffect(() => {
    const { current } = pages;
    if (!hasCall || !current) return;
    current.inert = true;
    return () => {
      current.inert = false;
    };
  }, [pages, hasCall]);
  useEffect(() => {
    if (!hasCall) return;
    // Back closes the screen of an ended call, never the page behind it.
    navigator.onBackAbove = () => calls.dismiss();
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      event.preventDefault();
      calls.dismiss();
    };
    // In the capture phase, so that dialogs below don't get the key.
    document.addEventListener('keydown', onKeyDown, { capture: true });
    return () => {
      navigator.onBackAbove = undefined;
      document.removeEventListener('keydown', onKeyDown, { capture: true });
    };
  }, [navigator, calls, hasCall]);
  // Preload the screen, so that an incoming call is shown at once even on a slow connection.
  useEffect(() => {
    const request = requestIdleCallback(() => void CallScreen.preload());
    return () => cancelIdleCallback(request);
  }, []);
  useEffect(() => keepFocus(calls), [calls]);
  useEffect(() => ringWithCalls(calls), [calls]);
  if (!hasCall) return null;
  return (
    <div className={styles.call}>
      <OrvikDarkSurface>
        <CallScreen calls={calls} />
      </OrvikDarkSurface>
    </div>
  );
}
