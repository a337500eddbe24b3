/**
 * Finds `left` and `right` in styles, which should be `start` and `end` because of right-to-left languages. A comment
 * with these words marks an exception.
 */
const exception = /in every language/;

const named =
  /^(left|right|(margin|padding|border|scroll-margin|scroll-padding)-(left|right).*|border-\w+-(left|right)-radius)$/;
const oneForEachSide = /^(margin|padding|inset)$/;

/** Returns the declarations of a style sheet that don't adapt to right-to-left languages. */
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
  // A phone's safe areas don't depend on the language.
  if (value.includes('env(')) return false;
  const [, second, , fourth] = joined(value).split(/\s+/);
  return oneForEachSide.test(name) && fourth !== undefined && second !== fourth;
}

/** Removes the spaces within calculations, so that the value can be split. */
function joined(value: string): string {
  const inner = value.replace(/\(([^()]*)\)/g, (_, sum: string) => `[${sum.replace(/\s/g, '')}]`);
  return inner === value ? value : joined(inner);
}
