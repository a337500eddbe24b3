import { expect, test } from 'vitest';
import { lookUp } from './json.ts';

test.each([
  ['open', 'Aberto'],
  ['constructor', undefined],
  ['__proto__', undefined],
])('the word for "%s" is %s', (word, found) => {
  expect(lookUp({ open: 'Aberto' }, word)).toBe(found);
});
