import { type Module, type Node, placeOf } from './source_modules.ts';
import { type Input, inputKey, type Value, ValueSearch } from './value_search.ts';

export interface SourceText {
  text: string;
  /** Where it stands: "src/app.tsx:12". */
  place: string;
}

/**
 * Every text that can reach `tr` or an `ApiFailure`, or an `ApiError` of the back-end: literals in the call itself, in
 * tables and constants that the call reads, and in what callers hand to functions and components that translate their
 * inputs.
 */
export function findSourceTexts(modules: Map<string, Module>, shown = shownText): SourceText[] {
  const search = new ValueSearch(modules);
  const found = new Map<string, SourceText>();
  const inputs = new Map<string, Input>();

  const take = (value: Value) => {
    if (value.input) {
      const key = inputKey(value.input);
      // A path that only grows comes from a component that hands its input on to itself.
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
  // What callers hand over can come from inputs of their own: the map grows while it is gone through.
  for (const input of inputs.values()) {
    for (const module of modules.values()) handedOver(input, module, search).forEach(take);
  }
  return [...found.values()].sort((a, b) => a.text.localeCompare(b.text, 'pt-BR'));
}

/** What a call or a new object shows to a person. */
function shownText(node: Node, module: Module): Node | undefined {
  const called = node.callee && (node.callee.name ?? node.callee.property?.name);
  const name = module.imports.get(called)?.name ?? called;
  if (node.type === 'CallExpression') return name === 'tr' ? node.arguments[0] : undefined;
  if (node.type !== 'NewExpression') return undefined;
  if (name === 'ApiError') return node.arguments[2];
  return name === 'ApiFailure' ? node.arguments[0] : undefined;
}

/** What the back-end says in the language of whoever reads it. */
export function phraseText(node: Node): Node | undefined {
  return node.type === 'CallExpression' && node.callee.name === 'phrase' ? node.arguments[0] : undefined;
}

function literalText(node: Node): string | undefined {
  if (node.type === 'Literal' && typeof node.value === 'string') return node.value;
  return node.type === 'TemplateLiteral' && node.expressions.length === 0 ? node.quasis[0].value.cooked : undefined;
}

/** What the calls in a module give to one input of a function or component. */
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

/** The calls and elements of a module by the name of what they use. */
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

/** What a module calls the function by. Methods are told by their name alone. */
function namesOf({ kind, module: home, owner }: Input, module: Module): string[] {
  if (kind === 'method' || module === home) return [owner];
  const imports = [...module.imports].filter(([, origin]) => origin.path === home.path && origin.name === owner);
  return imports.map(([name]) => name);
}

const portuguese = /[à-üÀ-Ü]|\p{L}{2,} \p{L}{2,}/u;
const styleOrCode = /^[a-z0-9\s.,:%()#_[\]-]+$/;

/** Literals that read like Portuguese and that no road to `tr` was found for: forgotten, or meant to stay as they are. */
export function findUntranslated(modules: Map<string, Module>): SourceText[] {
  const known = new Set(findSourceTexts(modules).map(({ text }) => text));
  return [...modules.values()].flatMap((module) =>
    module.nodes.flatMap((node) => {
      const text = node.type === 'JSXText' ? String(node.value).trim() : literalText(node);
      // What developers read in an error of the program.
      const isError = /Error$/.test(module.parents.get(node)?.callee?.name);
      const isForgotten = !isError && text && portuguese.test(text) && !styleOrCode.test(text) && !known.has(text);
      return isForgotten ? [{ text, place: placeOf(node, module) }] : [];
    }),
  );
}
