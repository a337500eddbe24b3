import type { FirebaseOptions } from '@firebase/app';

/** A feature flag: whether this build registers for push notifications (`VITE_ORVIK_PUSH=on`). Off by default. */
export const pushEnabled = import.meta.env.VITE_ORVIK_PUSH === 'on';

/**
 * The Firebase project of this build. `VITE_ORVIK_PUSH_PROJECT` contains the settings of its web app as JSON, as the
 * Firebase console shows them. The back-end can enable pushes only for this project.
 */
export function pushProject(): FirebaseOptions {
  return JSON.parse(String(import.meta.env.VITE_ORVIK_PUSH_PROJECT ?? '{}'));
}

/** The public key of the project's web push certificate. Without it, Firebase uses its own. */
export const pushCertificateKey: string | undefined = import.meta.env.VITE_ORVIK_PUSH_KEY || undefined;
