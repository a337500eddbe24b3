import { type RefObject, useEffect, useLayoutEffect } from 'react';
import { lazyComponent } from '../toolkit/lazy_component.tsx';
import type { PageNavigator } from '../toolkit/navigator.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { OrvikDarkSurface } from '../widgets/always_dark.tsx';
import type { ChatCallController } from './call_controller.ts';
import styles from './call_overlay.module.css';
import { ringWithCalls } from './call_ring.ts';

const CallScreen = lazyComponent(() => import('./call_screen.tsx').then((file) => file.CallScreen));

interface ChatCallHostProps {
  calls: ChatCallController;
  navigator: PageNavigator;
  /** What the app's pages are drawn in. */
  pages: RefObject<HTMLElement | null>;
}

/** Gives the focus back after a call. The button that began it is off from the first moment, and loses the focus then. */
function keepFocus(calls: ChatCallController): () => void {
  let before: Element | null | undefined;
  return calls.addListener(() => {
    const isCalling = calls.busy || calls.call !== undefined;
    if (isCalling) before ??= document.activeElement;
    else if (before) {
      const element = before;
      before = undefined;
      // When it can have the focus again.
      requestAnimationFrame(() => element instanceof HTMLElement && element.focus({ preventScroll: true }));
    }
  });
}

/** Lays a call over the whole app, whatever page is open. Until it is put away, nothing below it can be reached. */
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
    // Back would close the page that nobody sees. It puts a call away that is over.
    navigator.onBackAbove = () => calls.dismiss();
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      event.preventDefault();
      calls.dismiss();
    };
    // Before any dialog below hears of it.
    document.addEventListener('keydown', onKeyDown, { capture: true });
    return () => {
      navigator.onBackAbove = undefined;
      document.removeEventListener('keydown', onKeyDown, { capture: true });
    };
  }, [navigator, calls, hasCall]);
  // A phone that rings on a bad connection shows who calls at once.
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
