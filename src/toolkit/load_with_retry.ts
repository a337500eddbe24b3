/**
 * Loads code that the app can't start without. Retries with backoff until it succeeds, because there is no page with a
 * retry button yet.
 */
export async function loadWithRetry<Module>(load: () => Promise<Module>): Promise<Module> {
  for (let wait = 500; ; wait = Math.min(2 * wait, 8000)) {
    try {
      return await load();
    } catch (error) {
      reportError(error);
      await new Promise((resolve) => setTimeout(resolve, wait));
    }
  }
}
