const firstScript = () => document.querySelector<HTMLScriptElement>('script[type=module][src]');

/**
 * Whether a new release has been deployed since the page was loaded. The files of the old one may be deleted, so pages
 * that aren't loaded yet can fail. Rejects when the back-end can't be reached.
 */
export async function hasNewRelease(script = firstScript()): Promise<boolean> {
  if (!script) return false;
  const response = await fetch('/', { cache: 'no-cache', signal: AbortSignal.timeout(8_000) });
  if (!response.ok) throw new Error(`The start page has status ${response.status}`);
  return !(await response.text()).includes(new URL(script.src).pathname);
}
