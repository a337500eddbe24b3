import type { Plugin, Rolldown } from 'vite';

interface ChunkPreloads {
  /** The module that draws the interface. */
  always: string;
  /** The module that opens a live, for addresses of lives. */
  live: string;
}

/**
 * The first script imports the rest when there is time for it. The page fetches that from the beginning, so that a first
 * visit doesn't wait twice for the network.
 */
export function preloadChunks({ always, live }: ChunkPreloads): Plugin {
  return {
    name: 'preload-chunks',
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle = {} }) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
        const interfaceFiles = filesOf(chunks, always).map((file) => {
          const as = file.endsWith('.css') ? 'style' : 'script';
          return {
            tag: 'link',
            attrs: { rel: 'preload', as, crossorigin: true, href: file },
            injectTo: 'head' as const,
          };
        });
        // Compiled as well: they run at once.
        const liveFiles = JSON.stringify(filesOf(chunks, live));
        const script = `<script>
      if (location.pathname.startsWith('/live/')) for (const href of ${liveFiles})
        document.head.append(Object.assign(document.createElement('link'), { rel: 'modulepreload', crossOrigin: '', href }));
    </script>
    `;
        // Before the style sheet: a script below would wait for it, and hold up the first script of the app.
        return { html: html.replace('<script type="module"', (first) => script + first), tags: interfaceFiles };
      },
    },
  };
}

/** What a module needs beyond the first script. */
function filesOf(chunks: readonly Rolldown.OutputChunk[], module: string): string[] {
  const first = chunks.find(({ isEntry }) => isEntry);
  const chunk = chunks.find(({ facadeModuleId }) => facadeModuleId?.endsWith(module));
  if (!first || !chunk) return [];
  const loaded = [first.fileName, ...first.imports];
  const styles = chunk.viteMetadata?.importedCss ?? [];
  return [chunk.fileName, ...chunk.imports, ...styles]
    .filter((file) => !loaded.includes(file))
    .map((file) => `/${file}`);
}
