/** What turns with the direction of reading is named by start and end. A comment beside the exceptions says why. */
const exception = /in every language/;

const named =
  /^(left|right|(margin|padding|border|scroll-margin|scroll-padding)-(left|right).*|border-\w+-(left|right)-radius)$/;
const oneForEachSide = /^(margin|padding|inset)$/;

/** The declarations of a style sheet that keep to a side of the screen where Arabic is read from the other one. */
export function findFixedSides(css: string): string[] {
  const found: string[] = [];
  const blocks = [{ isException: false }];
  for (const [token] of css.matchAll(/\/\*.*?\*\/|[{};]|(?:(?!\/\*)[^{};])+/gs)) {
    if (token.startsWith('/*')) blocks.at(-1)!.isException ||= exception.test(token);
    else if (token === '{') blocks.push({ isException: false });
    else if (token === '}') blocks.pop();
    else if (!blocks.at(-1)!.isException && keepsToASide(token)) found.push(token.trim().replace(/\s+/g, ' '));
  }
  return found;
}

function keepsToASide(declaration: string): boolean {
  const [, name = '', value = ''] = /^\s*([\w-]+)\s*:\s*(.*?)\s*$/s.exec(declaration) ?? [];
  if (named.test(name)) return value !== '50%';
  if (name === 'text-align' || name === 'float') return value === 'left' || value === 'right';
  // The safe areas of a phone are where they are.
  if (value.includes('env(')) return false;
  const [, second, , fourth] = joined(value).split(/\s+/);
  return oneForEachSide.test(name) && fourth !== undefined && second !== fourth;
}

/** Calculations as one word each. */
function joined(value: string): string {
  const inner = value.replace(/\(([^()]*)\)/g, (_, sum: string) => `[${sum.replace(/\s/g, '')}]`);
  return inner === value ? value : joined(inner);
}
