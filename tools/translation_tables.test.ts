import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { placeholders, readTables } from './translation_tables.ts';

const tables = readTables(resolve(import.meta.dirname, '..'));

test.each(tables)('the table "$language" holds texts with the placeholders of their source', ({ table }) => {
  const broken = Object.entries(table).filter(
    ([source, translation]) => typeof translation !== 'string' || placeholders(translation) !== placeholders(source),
  );
  expect(broken).toEqual([]);
});
