import type { FirebaseOptions } from '@firebase/app';

/** Whether this build registers for pushes: `VITE_ORVIK_PUSH=on`. Off as shipped. */
export const pushEnabled = import.meta.env.VITE_ORVIK_PUSH === 'on';

/**
 * The messaging project that this build belongs to: `VITE_ORVIK_PUSH_PROJECT` holds the settings of its web app as the
 * Firebase console gives them, in JSON. The back-end can switch pushes on for this project only.
 */
export function pushProject(): FirebaseOptions {
  return JSON.parse(String(import.meta.env.VITE_ORVIK_PUSH_PROJECT ?? '{}'));
}

/** The public key of the project's web push certificate; without one Firebase's own is used. */
export const pushCertificateKey: string | undefined = import.meta.env.VITE_ORVIK_PUSH_KEY || undefined;
