import { expect, test } from 'vitest';
import { lookUp } from './look_up.ts';

test.each([
  ['open', 'Aberto'],
  ['constructor', undefined],
  ['__proto__', undefined],
])('the word for "%s" is %s', (word, found) => {
  expect(lookUp({ open: 'Aberto' }, word)).toBe(found);
});
