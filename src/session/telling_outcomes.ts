import type { OrvikApi } from '../data/api.ts';
import { showSnackBar } from '../toolkit/snack_bar.tsx';

/**
 * To be taken when somebody asks for something. What becomes of it is told to them, wherever in the app they are by then:
 * an outcome belongs to its person, not to the page on which it was asked for. Whoever signs in meanwhile hears nothing.
 */
export function tellerOf(api: OrvikApi): typeof showSnackBar {
  const { sessionGeneration } = api;
  return (...message) => {
    if (api.sessionGeneration === sessionGeneration) showSnackBar(...message);
  };
}
