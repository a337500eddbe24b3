import { type Module, type Node, placeOf } from './source_modules.ts';
import { type Input, inputKey, type Value, ValueSearch } from './value_search.ts';

export interface SourceText {
  text: string;
  /** File and line: "src/app.tsx:12". */
  place: string;
}

/**
 * Returns every text that can reach `tr`, an `ApiFailure` or an `ApiError` of the back-end: literals in the call
 * itself, in tables and constants that it uses, and in arguments and props of functions and components that pass them
 * on.
 */
export function findSourceTexts(modules: Map<string, Module>, shown = shownText): SourceText[] {
  const search = new ValueSearch(modules);
  const found = new Map<string, SourceText>();
  const inputs = new Map<string, Input>();

  const take = (value: Value) => {
    if (value.input) {
      const key = inputKey(value.input);
      // An ever-growing path means that a component passes its input to itself.
      if (!inputs.has(key) && value.input.path.length < 4) inputs.set(key, value.input);
      return;
    }
    const text = literalText(value.node);
    if (text && /\p{L}/u.test(text) && !found.has(text)) {
      found.set(text, { text, place: placeOf(value.node, value.module) });
    }
  };

  for (const module of modules.values()) {
    for (const node of module.nodes) search.valuesOf(shown(node, module), module).forEach(take);
  }
  // These values can depend on further inputs, which are added to the map during the loop.
  for (const input of inputs.values()) {
    for (const module of modules.values()) handedOver(input, module, search).forEach(take);
  }
  return [...found.values()].sort((a, b) => a.text.localeCompare(b.text, 'pt-BR'));
}

/** The text that a call or a new object shows to the user. */
function shownText(node: Node, module: Module): Node | undefined {
  const called = node.callee && (node.callee.name ?? node.callee.property?.name);
  const name = module.imports.get(called)?.name ?? called;
  if (node.type === 'CallExpression') return name === 'tr' ? node.arguments[0] : undefined;
  if (node.type !== 'NewExpression') return undefined;
  if (name === 'ApiError') return node.arguments[2];
  return name === 'ApiFailure' ? node.arguments[0] : undefined;
}

/**
 * The text of a refusal with status 409 or 429. These depend on what happened before, so the app can't prevent them, and
 * users see them.
 */
export function conflictText(node: Node): Node | undefined {
  const isConflict = node.type === 'NewExpression' && /^(409|429)$/.test(node.arguments[0]?.value);
  return isConflict && node.callee.name === 'ApiError' ? node.arguments[2] : undefined;
}

/** The text of a back-end phrase. */
export function phraseText(node: Node): Node | undefined {
  return node.type === 'CallExpression' && node.callee.name === 'phrase' ? node.arguments[0] : undefined;
}

function literalText(node: Node): string | undefined {
  if (node.type === 'Literal' && typeof node.value === 'string') return node.value;
  return node.type === 'TemplateLiteral' && node.expressions.length === 0 ? node.quasis[0].value.cooked : undefined;
}

/** Returns the values that the calls in a module pass to one input of a function or component. */
function handedOver(input: Input, module: Module, search: ValueSearch): Value[] {
  const names = namesOf(input, module);
  if (names.length === 0) return [];
  const [property, ...rest] = input.path;
  const uses = names.flatMap((name) => usesIn(module).get(name) ?? []);
  return uses.flatMap((node) => {
    if (node.type === 'JSXOpeningElement') {
      const attribute = node.attributes.find((candidate: Node) => candidate.name?.name === property);
      return search.inside(search.valuesOf(attribute?.value, module), rest);
    }
    if (node.type !== (input.kind === 'class' ? 'NewExpression' : 'CallExpression')) return [];
    if (input.kind.endsWith('method') !== (node.callee.type === 'MemberExpression')) return [];
    return search.inside(search.valuesOf(node.arguments[input.index], module), input.path);
  });
}

const usesByModule = new WeakMap<Module, Map<string, Node[]>>();

/** Indexes the calls and elements of a module by the name of what they use. */
function usesIn(module: Module): Map<string, Node[]> {
  const known = usesByModule.get(module);
  if (known) return known;
  const uses = new Map<string, Node[]>();
  for (const node of module.nodes) {
    if (!/^(JSXOpeningElement|CallExpression|NewExpression)$/.test(node.type)) continue;
    const used = node.name?.name ?? node.callee?.property?.name ?? node.callee?.name;
    uses.set(used, [...(uses.get(used) ?? []), node]);
  }
  usesByModule.set(module, uses);
  return uses;
}

/** Returns the local names of a function in a module. Methods are identified by name only. */
function namesOf({ kind, module: home, owner }: Input, module: Module): string[] {
  if (kind === 'method' || module === home) return [owner];
  const imports = [...module.imports].filter(([, origin]) => origin.path === home.path && origin.name === owner);
  return imports.map(([name]) => name);
}

const portuguese = /[à-üÀ-Ü]|\p{L}{2,} \p{L}{2,}/u;
const styleOrCode = /^[a-z0-9\s.,:%()#_[\]-]+$/;

/**
 * Returns Portuguese literals that never reach `tr`. They were either forgotten or are intentionally not translated.
 */
export function findUntranslated(modules: Map<string, Module>): SourceText[] {
  const known = new Set(findSourceTexts(modules).map(({ text }) => text));
  return [...modules.values()].flatMap((module) =>
    module.nodes.flatMap((node) => {
      const text = node.type === 'JSXText' ? String(node.value).trim() : literalText(node);
      // Messages of internal errors, which only developers see.
      const isError = /Error$/.test(module.parents.get(node)?.callee?.name);
      const isForgotten = !isError && text && portuguese.test(text) && !styleOrCode.test(text) && !known.has(text);
      return isForgotten ? [{ text, place: placeOf(node, module) }] : [];
    }),
  );
}
