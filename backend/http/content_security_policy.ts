import { createHash } from 'node:crypto';

const recaptcha = 'https://www.google.com/recaptcha/';

/**
 * The Content-Security-Policy of the app's page. Only its own scripts run, and other pages can't frame it. Pictures,
 * films and connections may use any host, because the addresses of the back-end, media vendors and payment providers
 * are settings. External scripts are Google's, for sign-in and SMS codes. Media SDKs load audio worklets from blobs.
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

/**
 * The worker that detects faces for camera effects evaluates strings as code. It can only load them from this server.
 */
export const faceWorkerPolicy = "default-src 'self'; script-src 'self' 'unsafe-eval'";
