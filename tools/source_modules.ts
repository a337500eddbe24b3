import { readdirSync, readFileSync } from 'node:fs';
import { sep } from 'node:path';
import { dirname, join, relative, resolve } from 'node:path/posix';
import { parseAst } from 'vite';

/** A node of the syntax tree, loosely typed. */
export interface Node {
  type: string;
  start: number;
  end: number;
  // biome-ignore lint/suspicious/noExplicitAny: the shape depends on the type of the node
  [key: string]: any;
}

export interface Module {
  /** The path from the project's root: "src/app.tsx". */
  path: string;
  source: string;
  nodes: Node[];
  /** The parent of each node. */
  parents: Map<Node, Node>;
  imports: Map<string, { path: string; name: string }>;
}

const isSource = (path: string) => /\.tsx?$/.test(path) && !/\.(test|d)\.tsx?$/.test(path) && !/\/testing\//.test(path);

/** Reads the modules of a folder without tests, by path. */
export function readModules(root: string, folder: 'src' | 'backend' | 'contract' = 'src'): Map<string, Module> {
  const names = readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' });
  const paths = names.map((name) => join(folder, ...name.split(sep))).filter(isSource);
  return new Map(paths.sort().map((path) => [path, parseModule(path, readFileSync(join(root, path), 'utf8'))]));
}

export function parseModule(path: string, source: string): Module {
  const module: Module = { path, source, nodes: [], parents: new Map(), imports: new Map() };
  const walk = (node: Node) => {
    module.nodes.push(node);
    for (const value of Object.values(node)) {
      for (const child of Array.isArray(value) ? value : [value]) {
        if (typeof child?.type !== 'string') continue;
        module.parents.set(child, node);
        walk(child);
      }
    }
  };
  walk(parseAst(source, { lang: path.endsWith('x') ? 'tsx' : 'ts' }) as unknown as Node);
  for (const node of module.nodes) {
    if (node.type !== 'ImportDeclaration' || !node.source.value.startsWith('.')) continue;
    const origin = relative('/', resolve('/', dirname(path), node.source.value));
    for (const { local, imported } of node.specifiers) {
      module.imports.set(local.name, { path: origin, name: imported?.name });
    }
  }
  return module;
}

export function placeOf(node: Node, module: Module): string {
  return `${module.path}:${module.source.slice(0, node.start).split('\n').length}`;
}
