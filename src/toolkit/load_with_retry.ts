/**
 * Loads code without which nothing goes on. Nobody has a button for another try yet: it tries by itself until the
 * connection lets the code through.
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
