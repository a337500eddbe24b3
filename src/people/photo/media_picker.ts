let isPicking = false;

/** Lets the person choose from the device, one choice at a time in the whole app. */
export const OrvikMediaPicker = {
  /**
   * Runs the action that opens the device's picker and gives what was picked, or nothing when the person turned away.
   * While another choice is open it gives nothing at once and opens nothing.
   */
  async pick<T>(action: () => Promise<T | undefined>): Promise<T | undefined> {
    if (isPicking) return undefined;
    isPicking = true;
    try {
      return await action();
    } finally {
      isPicking = false;
    }
  },
};
