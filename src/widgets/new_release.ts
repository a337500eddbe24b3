const firstScript = () => document.querySelector<HTMLScriptElement>('script[type=module][src]');

/**
 * Whether a new release has been deployed since the page was loaded. The files of the old one may be deleted, so pages
 * that aren't loaded yet can fail.
 */
export async function hasNewRelease(script = firstScript()): Promise<boolean> {
  if (!script) return false;
  const response = await fetch('/', { cache: 'no-cache' });
  return response.ok && !(await response.text()).includes(new URL(script.src).pathname);
}
