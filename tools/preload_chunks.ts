import type { Plugin, Rolldown } from 'vite';

interface ChunkPreloads {
  /** The module that draws the interface. */
  always: string;
  /** The module that opens a live, for addresses of lives. */
  live: string;
}

/**
 * The first script imports the rest when there is time for it. The page fetches that from the beginning, so that a first
 * visit doesn't wait twice for the network. Plain preloads, also of modules: of those that a script element or a
 * modulepreload fetches, Chromium doesn't use the compiled form that it keeps from earlier visits.
 */
export function preloadChunks({ always, live }: ChunkPreloads): Plugin {
  return {
    name: 'preload-chunks',
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle = {} }) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
        const first = chunks.find(({ isEntry }) => isEntry);
        if (!first) return html;
        const linksTo = (module: string) => filesOf(chunks, first, module).map(preload).join('');
        // Before the style sheet: a script below would wait for it.
        const early = `${preload(`/${first.fileName}`)}
    <script>
      if (location.pathname.startsWith('/live/')) document.head.insertAdjacentHTML('beforeend', '${linksTo(live)}');
    </script>
    `;
        return html
          .replace(/<script [^>]*type="module"/, (script) => early + script)
          .replace('</head>', (end) => `  ${linksTo(always)}\n  ${end}`);
      },
    },
  };
}

/** What a module needs beyond the first script. */
function filesOf(chunks: readonly Rolldown.OutputChunk[], first: Rolldown.OutputChunk, module: string): string[] {
  const chunk = chunks.find(({ facadeModuleId }) => facadeModuleId?.endsWith(module));
  if (!chunk) return [];
  const files = [chunk.fileName, ...chunk.imports, ...(chunk.viteMetadata?.importedCss ?? [])];
  return files.filter((file) => file !== first.fileName && !first.imports.includes(file)).map((file) => `/${file}`);
}

function preload(file: string): string {
  return `<link rel="preload" as="${file.endsWith('.css') ? 'style' : 'script'}" crossorigin href="${file}">`;
}
