import { createHash } from 'node:crypto';

const recaptcha = 'https://www.google.com/recaptcha/';

/**
 * What the page may load and run, so that foreign text can never become a script in it, and that no foreign page shows it
 * in a frame. Pictures, films and connections may come from anywhere: only settings know where the back-end, its media
 * services and its payment providers are. Scripts from outside are Google's, for signing in and for codes by SMS; media
 * services make worklets for sound out of blobs.
 */
export function policyFor(page: string): string {
  const scripts = [...page.matchAll(/<script>(.*?)<\/script>/gs)].map(([, script]) => {
    return `'sha256-${createHash('sha256').update(script!).digest('base64')}'`;
  });
  return [
    "default-src 'self'",
    `script-src 'self' blob: 'wasm-unsafe-eval' ${scripts.join(' ')} https://accounts.google.com/gsi/client ${recaptcha} https://www.gstatic.com/recaptcha/`,
    "style-src 'self' 'unsafe-inline' https://accounts.google.com/gsi/style",
    'connect-src * blob: data:',
    'img-src * blob: data:',
    'media-src * blob: data:',
    "worker-src 'self' blob:",
    `frame-src https://accounts.google.com/gsi/ ${recaptcha} https://recaptcha.google.com/recaptcha/`,
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'self'",
    "frame-ancestors 'none'",
  ].join('; ');
}

/** The worker that finds faces for camera effects runs scripts as text: these can only come from here. */
export const faceWorkerPolicy = "default-src 'self'; script-src 'self' 'unsafe-eval'";
