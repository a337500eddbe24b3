import type { Plugin, Rolldown } from 'vite';

/** Modules that are imported dynamically after the first script. */
export interface FirstModules {
  /** The UI libraries: the largest part, which takes the longest to parse. */
  library: string;
  /** The module that renders the interface. */
  interface: string;
  /** The module that opens a live. Needed at once for addresses of lives. */
  live: string;
  /** What signed-in users need on every page. */
  member: string;
  /** What wide screens need at once. */
  wide: readonly string[];
}

/**
 * Adds preload links for all files of the first screen to the page, so that a first visit doesn't wait for one after
 * another. On a slow connection they would compete, so the first script and the libraries load before the others.
 * Modules use plain preloads too: with a script element or `modulepreload`, Chromium doesn't use the compiled code that
 * it has cached on earlier visits.
 */
export function preloadChunks(modules: FirstModules): Plugin {
  return {
    name: 'preload-chunks',
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle = {} }) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
        const first = chunks.find(({ isEntry }) => isEntry);
        if (!first) return html;
        const library = filesOf(chunks, first, modules.library);
        const rest = filesOf(chunks, first, modules.interface).filter((file) => !library.includes(file));
        const wide = new Set(modules.wide.flatMap((module) => filesOf(chunks, first, module)));
        for (const file of [...library, ...rest]) wide.delete(file);
        // Placed before the style sheet, because scripts after it would wait for it.
        const links = `<script>
      const preload = (links) => document.head.insertAdjacentHTML('beforeend', links);
      if (location.pathname.startsWith('/live/')) preload('${filesOf(chunks, first, modules.live).map(link).join('')}');
      const wide = matchMedia('(width >= 1050px)').matches ? '${[...wide].map(link).join('')}' : '';
      document.addEventListener('load', function preloadRest({ target }) {
        if (!target.matches('[rel=preload][href="/${first.fileName}"]')) return;
        document.removeEventListener('load', preloadRest, true);
        preload('${rest.map(link).join('')}' + wide);
      }, true);
    </script>
    ${link(`/${first.fileName}`)}${library.map(link).join('')}
    `;
        return html.replace(/<script [^>]*type="module"/, (script) => links + script);
      },
    },
  };
}

/** Returns the files that a module needs in addition to the first script. */
function filesOf(chunks: readonly Rolldown.OutputChunk[], first: Rolldown.OutputChunk, module: string): string[] {
  const files = new Set<string>();
  const add = (chunk: Rolldown.OutputChunk | undefined) => {
    if (!chunk || chunk === first || first.imports.includes(chunk.fileName) || files.has(chunk.fileName)) return;
    files.add(chunk.fileName);
    for (const file of chunk.imports) add(chunks.find(({ fileName }) => fileName === file));
    for (const file of chunk.viteMetadata?.importedCss ?? []) files.add(file);
  };
  add(chunks.find(({ moduleIds }) => moduleIds.some((id) => id.endsWith(module))));
  return [...files].map((file) => `/${file}`);
}

function link(file: string): string {
  return `<link rel="preload" as="${file.endsWith('.css') ? 'style' : 'script'}" crossorigin href="${file}">`;
}
