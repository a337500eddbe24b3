import type { Plugin } from 'vite';

/** Tells index.html, which asks the back-end before any script is there, the address that the app is built for. */
export function backendAddress(): Plugin {
  let address = '';
  return {
    name: 'backend-address',
    configResolved({ env }) {
      address = String(env.VITE_ORVIK_API_BASE ?? '')
        .trim()
        .replace(/\/+$/, '');
    },
    transformIndexHtml: { order: 'pre', handler: (html) => html.replace('%BACKEND%', address) },
  };
}
