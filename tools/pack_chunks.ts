import type { Plugin, Rolldown } from 'vite';
import type { FirstModules } from './preload_chunks.ts';

/**
 * Packs the modules of the first screen into one file for each moment at which they are needed. By default, the bundler
 * creates many small files for the combinations of modules that pages share, and on a slow connection they wait for one
 * another.
 */
export function packChunks(modules: FirstModules): Plugin {
  const chunks = new Map<string, string>();
  const groups = ['first', 'library', 'interface', 'live'].map((name) => ({
    name,
    test: (id: string) => chunks.get(id) === name,
    includeDependenciesRecursively: false,
  }));
  return {
    name: 'pack-chunks',
    apply: 'build',
    config: () => ({ build: { rolldownOptions: { output: { codeSplitting: { groups } } } } }),
    buildEnd(error) {
      if (error) return;
      const ids = [...this.getModuleIds()];
      const neededBy = (module: string) => importsOf(this, ids.find((id) => id.endsWith(module))!);
      const first = neededBy('/index.html');
      const library = neededBy(modules.library);
      const shown = neededBy(modules.interface);
      const live = neededBy(modules.live);
      const member = neededBy(modules.member);
      for (const id of ids) {
        if (first.has(id) || (shown.has(id) && live.has(id))) chunks.set(id, 'first');
        else if (library.has(id)) chunks.set(id, 'library');
        else if (shown.has(id)) chunks.set(id, 'interface');
        // Neither what members need on every page nor the limits in contract/, which most forms need: otherwise these
        // would load all of the code of lives.
        else if (live.has(id) && !member.has(id) && !id.includes('/contract/')) chunks.set(id, 'live');
      }
    },
  };
}

/** Returns a module and all of its static imports. */
function importsOf(build: Rolldown.PluginContext, id: string, found = new Set<string>()): Set<string> {
  if (found.has(id)) return found;
  found.add(id);
  for (const next of build.getModuleInfo(id)?.importedIds ?? []) importsOf(build, next, found);
  return found;
}
