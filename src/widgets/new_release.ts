const firstScript = () => document.querySelector<HTMLScriptElement>('script[type=module][src]');

/**
 * Whether a new release has been deployed since the page was loaded. The files of the old one may be deleted, so pages
 * that aren't loaded yet can fail.
 */
export async function hasNewRelease(script = firstScript()): Promise<boolean> {
  if (!script) return false;
  const answer = await fetch('/', { cache: 'no-cache' });
  return answer.ok && !(await answer.text()).includes(new URL(script.src).pathname);
}
