const firstScript = () => document.querySelector<HTMLScriptElement>('script[type=module][src]');

/** The app was published anew since this page began. Screens that it hasn't loaded yet may be gone with the old files. */
export async function isReplaced(script = firstScript()): Promise<boolean> {
  if (!script) return false;
  const answer = await fetch('/', { cache: 'no-cache' });
  return answer.ok && !(await answer.text()).includes(new URL(script.src).pathname);
}
