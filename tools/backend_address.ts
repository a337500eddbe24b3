import type { Plugin } from 'vite';

/** Adds the back-end's address to index.html, which sends its first requests before any script has loaded. */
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
