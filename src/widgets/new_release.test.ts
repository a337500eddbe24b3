/*
 * Gives `hasNewRelease` three prepared answers in place of the start page and compares the
 * results.
 */
import { expect, test, vi } from 'vitest';
import { hasNewRelease } from './new_release.ts';

test('a release is new only if its page names another first script', async () => {
  // Needn't be in the document, because it is passed as the argument. `src` reads back as a full
  // URL, of which only the path is searched for.
  const script = document.createElement('script');
  script.src = '/assets/index-old.js';
  const responses: [string, number][] = [
    ['<script type="module" src="/assets/index-old.js">', 200],
    ['<script type="module" src="/assets/index-new.js">', 200],
    ['Bad gateway', 502],
  ];
  const found: unknown[] = [];
  for (const [text, status] of responses) {
    // Replaces one call only, so each round gets its own answer.
    vi.spyOn(window, 'fetch').mockResolvedValueOnce(new Response(text, { status }));
    found.push(await hasNewRelease(script).catch(() => 'unreachable'));
  }
  expect(found).toEqual([false, true, 'unreachable']);
});
