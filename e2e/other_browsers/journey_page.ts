import { vi } from 'vitest';

/** How long a page may take to show what a step waits for. */
export const patience = 20_000;

/** A page in a browser that Playwright can't drive, because only its own builds of Firefox and WebKit understand it. */
export interface JourneyPage {
  goto(url: string): Promise<void>;
  reload(): Promise<void>;
  goBack(): Promise<void>;
  goForward(): Promise<void>;
  /**
   * Clicks the control with this text or label, like a user. If there are several, takes the last one, which is on top.
   */
  click(name: string): Promise<void>;
  type(selector: string, text: string): Promise<void>;
  /** Runs the body of a function in the page. */
  run<T>(script: string): Promise<T>;
  screenshot(path: string): Promise<void>;
  close(): Promise<void>;
}

/** Waits until the page has this path and shows this text. */
export async function waitForPage(page: JourneyPage, path: string | RegExp, text: string): Promise<void> {
  const isThere = async () => {
    const shown = await page.run<{ path: string; text: string }>(
      'return { path: location.pathname, text: document.body.innerText }',
    );
    return (typeof path === 'string' ? shown.path === path : path.test(shown.path)) && shown.text.includes(text);
  };
  await vi.waitUntil(isThere, { timeout: patience, interval: 100 });
}

/**
 * Runs in the page. Resolves with `null` if the control is missing, still moving, or covered, for example by the launch
 * film, because a click would miss it.
 */
export const findControl = `async (name) => {
  const controls = 'button, a, label, [role=button], [role=tab], [role=menuitem], [role=option], [role=switch]';
  const control = [...document.querySelectorAll(controls)]
    .filter((each) => !each.disabled && !each.closest('[inert]') && each.checkVisibility({ visibilityProperty: true }))
    .findLast((each) => ((each.ariaLabel ?? '') + ' ' + each.textContent).includes(name));
  const place = () => control && JSON.stringify(control.getBoundingClientRect());
  const before = place();
  await new Promise((resolve) => setTimeout(resolve, 60));
  if (!control?.isConnected || place() !== before) return null;
  const { x, y, width, height } = control.getBoundingClientRect();
  const hit = document.elementFromPoint(x + width / 2, y + height / 2);
  return !hit || control.contains(hit) ? control : null;
}`;
