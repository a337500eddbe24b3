/*
 * Assembles the root of the interface: the launch gate, the pages and, for members, the calls
 * beside them. Everything below receives the app's controllers through `AppScope`. Two hooks also
 * copy the appearance and the language to the document's root element, which lies outside React's
 * tree.
 */
import { type RefObject, useLayoutEffect, useRef } from 'react';
import type { OrvikAppState } from './app_state.ts';
import { CallBoundary } from './calls/call_boundary.tsx';
import { OrvikLocale, orvikFontFallback } from './i18n/locale.ts';
import { OrvikLaunchGate } from './launch/launch_splash.tsx';
import { AppScope, useMemberIfAny } from './scopes.tsx';
import { lazyComponent } from './toolkit/lazy_component.tsx';
import { NavigatorView, type PageNavigator } from './toolkit/navigator.tsx';
import { useSelect } from './toolkit/use_select.ts';
import { Material } from './widgets/lazy_page.tsx';
import { renderRouteFailure } from './widgets/page_failure.tsx';

/**
 * The dynamic import keeps the call code out of the initial load. `Calls` renders this component
 * for members, so guests don't request it.
 */
const ChatCallHost = lazyComponent(() => import('./calls/chat_call_host.tsx').then((file) => file.ChatCallHost));

export function OrvikApp({ state }: { state: OrvikAppState }) {
  useDocumentAppearance(state);
  useDocumentLanguage();
  // Gives the call host access to the element around the pages, which is its sibling and not its
  // parent.
  const pages = useRef<HTMLDivElement>(null);
  // Any phase other than `checking` counts as ready, whether the user turned out to be a guest or
  // a member.
  const ready = useSelect(state.session, (session) => session.phase !== 'checking');
  return (
    <AppScope value={state}>
      <OrvikLaunchGate ready={ready}>
        <div ref={pages}>
          <NavigatorView navigator={state.navigator} unnamedFrame={Material} renderFailure={renderRouteFailure} />
        </div>
        <Calls navigator={state.navigator} pages={pages} />
      </OrvikLaunchGate>
    </AppScope>
  );
}

/** Guests can't get calls. */
function Calls(place: { navigator: PageNavigator; pages: RefObject<HTMLElement | null> }) {
  const member = useMemberIfAny();
  return (
    member && (
      <CallBoundary calls={member.calls}>
        <ChatCallHost calls={member.calls} {...place} />
      </CallBoundary>
    )
  );
}

/** Sets the appearance on the root element. The CSS variables and the browser's own controls follow it. */
function useDocumentAppearance({ appearance }: OrvikAppState): void {
  // Every appearance except `lightPurple` maps to `dark`, so a new light one must be added here.
  const scheme = useSelect(appearance, ({ appearance }) => (appearance === 'lightPurple' ? 'light' : 'dark'));
  const isFirst = useRef(true);
  useLayoutEffect(() => {
    const root = document.documentElement;
    // Skipped on the first run, so that the initial appearance is applied without the temporary
    // class.
    if (!isFirst.current) {
      root.classList.add('appearance-changing');
      setTimeout(() => root.classList.remove('appearance-changing'), 220);
    }
    isFirst.current = false;
    root.dataset.appearance = scheme;
    // Read after `data-appearance` is set, because the CSS variables depend on that attribute.
    const background = getComputedStyle(root).backgroundColor;
    document.querySelector('meta[name="theme-color"]')?.setAttribute('content', background);
  }, [scheme]);
}

function useDocumentLanguage(): void {
  const locale = useSelect(OrvikLocale.instance, (language) => language.locale);
  const direction = useSelect(OrvikLocale.instance, (language) => language.direction);
  // Ignores the selected object but is evaluated with it, so the font follows the language. It is
  // undefined when the fallback list is empty.
  const scriptFont = useSelect(OrvikLocale.instance, () => orvikFontFallback()[0]);
  useLayoutEffect(() => {
    const root = document.documentElement;
    root.lang = locale;
    root.dir = direction;
    // Removing the property matters when switching from a language with its own font to one
    // without, as the old font would otherwise remain.
    if (scriptFont) root.style.setProperty('--script-font', scriptFont);
    else root.style.removeProperty('--script-font');
  }, [locale, direction, scriptFont]);
}
