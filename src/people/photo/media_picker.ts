let isPicking = false;

/** Opens the device's file picker, only one at a time in the whole app. */
export const OrvikMediaPicker = {
  /**
   * Runs `action`, which opens the picker. Returns the chosen file, or `undefined` if the user cancelled or another
   * picker is open.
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
