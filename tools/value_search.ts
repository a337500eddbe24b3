import type { Module, Node } from './source_modules.ts';

/** An input of a function: the argument, and the path inside it ("options", any element, "label"). */
export interface Input {
  module: Module;
  owner: string;
  /** Private methods are only called in their own file. */
  kind: 'function' | 'method' | 'private method' | 'class';
  index: number;
  path: string[];
}

/** A literal, table or function that an expression can evaluate to, or the input from which it comes. */
export type Value = { node: Node; module: Module; input?: undefined } | { input: Input };

/** Functions of this file return data from the back-end, which contains none of the app's texts. */
const responseReaders = 'src/data/json.ts';

/** Any element of a list or table. */
const any = '*';

const wrappers = ['TSAsExpression', 'TSSatisfiesExpression', 'TSNonNullExpression', 'ChainExpression'];
const sameList = /^(filter|slice|concat|sort|toSorted|reverse|toReversed)$/;
const oneElement = /^(find|findLast|at|get|pop|shift)$/;

const isFunction = (node: Node) => /^(FunctionDeclaration|FunctionExpression|ArrowFunctionExpression)$/.test(node.type);

/**
 * Traces expressions back to the literals and tables that they can evaluate to: through constants, imports, fields,
 * functions and React state. Where only names can decide, it returns too much rather than too little.
 */
export class ValueSearch {
  private readonly known = new Map<Node, Value[]>();
  /** Tables that are being evaluated, to avoid endless recursion if one is spread into itself. */
  private readonly opened = new Set<Node>();

  constructor(private readonly modules: Map<string, Module>) {}

  valuesOf(expression: Node | null | undefined, module: Module): Value[] {
    if (!expression) return [];
    const known = this.known.get(expression);
    if (known) return known;
    // A value that depends on itself adds nothing.
    this.known.set(expression, []);
    const values = withoutRepeats(this.evaluate(expression, module));
    this.known.set(expression, values);
    return values;
  }

  /** Returns what is at a path inside the values. */
  inside(values: Value[], path: string[]): Value[] {
    return path.reduce((current, key) => current.flatMap((value) => this.entry(value, key)), values);
  }

  private evaluate(node: Node, module: Module): Value[] {
    if (wrappers.includes(node.type)) return this.valuesOf(node.expression, module);
    switch (node.type) {
      case 'JSXExpressionContainer':
        return this.valuesOf(node.expression, module);
      case 'AwaitExpression':
        return this.valuesOf(node.argument, module);
      case 'ConditionalExpression':
        return [...this.valuesOf(node.consequent, module), ...this.valuesOf(node.alternate, module)];
      case 'LogicalExpression':
        return [...this.valuesOf(node.left, module), ...this.valuesOf(node.right, module)];
      case 'Identifier':
        return this.valuesOfName(node, module);
      case 'MemberExpression':
        return this.valuesOfMember(node, module);
      case 'CallExpression':
        return this.valuesOfCall(node, module);
      case 'NewExpression':
        return node.callee.name === 'Map' ? this.valuesOfPairs(node.arguments[0], module) : [{ node, module }];
      default:
        return [{ node, module }];
    }
  }

  private entry(value: Value, key: string): Value[] {
    if (value.input) return [{ input: { ...value.input, path: [...value.input.path, key] } }];
    if (this.opened.has(value.node)) return [];
    this.opened.add(value.node);
    const held = this.held(value.node, value.module, key);
    this.opened.delete(value.node);
    return held;
  }

  private held(node: Node, module: Module, key: string): Value[] {
    if (node.type === 'ArrayExpression') {
      return node.elements.flatMap((element: Node | null) =>
        element?.type === 'SpreadElement'
          ? this.inside(this.valuesOf(element.argument, module), [key])
          : this.valuesOf(element, module),
      );
    }
    if (node.type === 'ObjectExpression') {
      return node.properties.flatMap((property: Node) => {
        if (property.type === 'SpreadElement') return this.inside(this.valuesOf(property.argument, module), [key]);
        const name = property.key.name ?? String(property.key.value);
        return key === any || name === key ? this.valuesOf(property.value, module) : [];
      });
    }
    return key === any ? [] : this.fieldsNamed(key, module);
  }

  private valuesOfMember(member: Node, module: Module): Value[] {
    const key: string = member.computed ? any : member.property.name;
    const objects = this.valuesOf(member.object, module);
    const values = this.inside(objects, [key]);
    if (values.length > 0 || key === any || objects.some((value) => value.input)) return values;
    return this.fieldsNearby(key, module);
  }

  /** The object is unknown, so this returns all fields with this name in the module and its imports. */
  private fieldsNearby(key: string, module: Module): Value[] {
    const nearby = [...module.imports.values()].flatMap(({ path }) => this.modules.get(path) ?? []);
    return [module, ...new Set(nearby)].flatMap((origin) => this.fieldsNamed(key, origin));
  }

  /** Returns the values that a module assigns to fields, properties and getters with this name. */
  private fieldsNamed(key: string, module: Module): Value[] {
    return module.nodes.flatMap((node) => {
      if (node.type === 'AssignmentExpression' && node.left.property?.name === key) {
        return this.valuesOf(node.right, module);
      }
      if (node.type === 'TSParameterProperty') {
        const parameter = node.parameter.left ?? node.parameter;
        return parameter.name === key ? this.valuesOf(parameter, module) : [];
      }
      if (node.key?.name !== key) return [];
      if (node.type === 'MethodDefinition') return this.resultsOf(node.value, module);
      const isField = node.type === 'PropertyDefinition' || node.type === 'Property';
      return isField ? this.valuesOf(node.value, module) : [];
    });
  }

  private valuesOfCall(call: Node, module: Module): Value[] {
    const { callee } = call;
    if (callee.type === 'MemberExpression') {
      const method = callee.property.name;
      if (sameList.test(method)) return this.valuesOf(callee.object, module);
      if (oneElement.test(method)) return this.inside(this.valuesOf(callee.object, module), [any]);
      if (/^(map|flatMap)$/.test(method)) return [{ node: listOfResults(call.arguments[0], module), module }];
      if (method === 'fromEntries') return this.valuesOfPairs(call.arguments[0], module);
      if (callee.object.name === 'Object') {
        const tables = this.valuesOf(call.arguments[0], module);
        if (method !== 'entries') return tables;
        return tables.map((table) => (table.input ? table : { ...table, node: listOfPairs(table.node, callee) }));
      }
      return this.fieldsNamed(method, module);
    }
    if (callee.name === 'String') return this.valuesOf(call.arguments[0], module);
    if (callee.name === 'lookUp') return this.inside(this.valuesOf(call.arguments[0], module), [any]);
    if (callee.name === 'useSelect') return this.resultsOf(call.arguments[1], module);
    return this.valuesOf(callee, module).flatMap((value) =>
      !value.input && isFunction(value.node) && value.module.path !== responseReaders
        ? this.resultsOf(value.node, value.module)
        : [],
    );
  }

  /** Converts pairs of key and value to tables with only the value. */
  private valuesOfPairs(list: Node | undefined, module: Module): Value[] {
    const pairs = this.inside(this.valuesOf(list, module), [any]);
    return pairs.map((pair) => (pair.input ? pair : { ...pair, node: withoutKey(pair.node) }));
  }

  private resultsOf(node: Node, module: Module): Value[] {
    return resultExpressions(node, module).flatMap((result) => this.valuesOf(result, module));
  }

  private valuesOfName({ name, ...node }: Node, module: Module): Value[] {
    for (const holder of functionsAround(node, module)) {
      for (const [index, parameter] of holder.params.entries()) {
        const binding = findBinding(parameter.parameter ?? parameter, name);
        if (!binding) continue;
        const usual = this.valuesOf(binding.usual, module);
        const handed = this.inside(this.valuesOfInput(holder, index, module), binding.path);
        // The selector's parameter is a controller of unknown type, so fields are matched by name.
        const isSelector = module.parents.get(holder)?.callee?.name === 'useSelect';
        const selected = isSelector ? binding.path.slice(-1).flatMap((key) => this.fieldsNearby(key, module)) : [];
        return [...usual, ...handed, ...selected];
      }
    }
    return this.valuesOfDeclared(name, module);
  }

  /** Returns the list's element for a callback, or else what callers pass. */
  private valuesOfInput(holder: Node, index: number, module: Module): Value[] {
    const parent = module.parents.get(holder);
    if (parent?.type === 'CallExpression' && parent.callee.type === 'MemberExpression') {
      return index === 0 ? this.inside(this.valuesOf(parent.callee.object, module), [any]) : [];
    }
    const owner = ownerOf(holder, module);
    return owner ? [{ input: { ...owner, module, index, path: [] } }] : [];
  }

  private valuesOfDeclared(name: string, module: Module): Value[] {
    const imported = module.imports.get(name);
    if (imported) {
      const origin = this.modules.get(imported.path);
      return origin ? this.valuesOfDeclared(imported.name, origin) : [];
    }
    return module.nodes.flatMap((node) => {
      if (node.type === 'FunctionDeclaration' && node.id?.name === name) return [{ node, module }];
      if (node.type === 'AssignmentExpression' && node.left.name === name) return this.valuesOf(node.right, module);
      if (node.type !== 'VariableDeclarator') return [];
      const binding = findBinding(node.id, name);
      if (!binding) return [];
      if (node.init?.callee?.name === 'useState') return this.valuesOfState(node, module);
      const loop = module.parents.get(module.parents.get(node)!);
      const list = loop?.type === 'ForOfStatement' && !node.init ? this.valuesOf(loop.right, module) : undefined;
      const held = list ? this.inside(list, [any]) : this.valuesOf(node.init, module);
      return [...this.valuesOf(binding.usual, module), ...this.inside(held, binding.path)];
    });
  }

  /** Returns the initial value of a React state, and everything that is passed to its setter. */
  private valuesOfState({ id, init }: Node, module: Module): Value[] {
    const setter = id.elements?.[1]?.name;
    const calls = module.nodes.filter((node) => node.type === 'CallExpression' && node.callee.name === setter);
    return [init, ...calls].flatMap((call) => this.valuesOf(call.arguments[0], module));
  }
}

/** Removes duplicates, which would multiply with every step because many paths lead to the same value. */
function withoutRepeats(values: Value[]): Value[] {
  const byIdentity = new Map(values.map((value) => [value.input ? inputKey(value.input) : value.node, value]));
  return [...byIdentity.values()];
}

export function inputKey({ module, kind, owner, index, path }: Input): string {
  return [module.path, kind, owner, index, ...path].join(' ');
}

function resultExpressions(node: Node | undefined, module: Module): Node[] {
  if (!node || !isFunction(node)) return [];
  if (node.body.type !== 'BlockStatement') return [node.body];
  return module.nodes
    .filter(({ type, start, end }) => type === 'ReturnStatement' && start > node.start && end <= node.end)
    .flatMap((result) => result.argument ?? []);
}

function listOfResults(callback: Node, module: Module): Node {
  return { ...callback, type: 'ArrayExpression', elements: resultExpressions(callback, module) };
}

/** The result of `Object.entries` for a table. Keys aren't texts. */
function listOfPairs(table: Node, entries: Node): Node {
  if (table.type !== 'ObjectExpression') return table;
  const elements = table.properties.map((property: Node) =>
    property.type === 'SpreadElement'
      ? {
          ...property,
          argument: { ...property, type: 'CallExpression', callee: entries, arguments: [property.argument] },
        }
      : { ...property, type: 'ArrayExpression', elements: [null, property.value] },
  );
  return { ...table, type: 'ArrayExpression', elements };
}

/** Converts a pair of key and value to a table with only the value. */
function withoutKey(pair: Node): Node {
  return pair.type === 'ArrayExpression' ? { ...pair, elements: pair.elements.slice(1) } : pair;
}

function functionsAround(node: Omit<Node, 'name'>, module: Module): Node[] {
  return module.nodes
    .filter((other) => isFunction(other) && other.start <= node.start && other.end >= node.end)
    .reverse();
}

/** Returns the path of a name in a destructuring pattern, and its default value. */
function findBinding(pattern: Node | null, name: string): { path: string[]; usual?: Node } | undefined {
  if (!pattern) return undefined;
  if (pattern.type === 'Identifier') return pattern.name === name ? { path: [] } : undefined;
  if (pattern.type === 'AssignmentPattern') {
    const binding = findBinding(pattern.left, name);
    return binding && { usual: pattern.right, ...binding };
  }
  const parts: Array<[string, Node | null]> =
    pattern.type === 'ObjectPattern'
      ? pattern.properties.map((property: Node) => [property.key?.name, property.value])
      : (pattern.elements ?? []).map((element: Node | null) => [any, element]);
  for (const [key, part] of parts) {
    const binding = findBinding(part, name);
    if (binding) return { ...binding, path: [key, ...binding.path] };
  }
  return undefined;
}

function ownerOf(node: Node, module: Module): Pick<Input, 'owner' | 'kind'> | undefined {
  if (node.id) return { owner: node.id.name, kind: 'function' };
  let holder = module.parents.get(node);
  if (holder?.callee?.name === 'memo') holder = module.parents.get(holder);
  if (holder?.type === 'VariableDeclarator') return { owner: holder.id.name, kind: 'function' };
  if (holder?.type === 'AssignmentExpression' && holder.left.property) {
    return { owner: holder.left.property.name, kind: 'method' };
  }
  const kind = holder?.accessibility === 'private' ? 'private method' : 'method';
  if (holder?.type === 'PropertyDefinition') return { owner: holder.key.name, kind };
  if (holder?.type !== 'MethodDefinition') return undefined;
  if (holder.kind !== 'constructor') return { owner: holder.key.name, kind };
  const owner = module.parents.get(module.parents.get(holder)!)?.id?.name;
  return owner && { owner, kind: 'class' };
}
