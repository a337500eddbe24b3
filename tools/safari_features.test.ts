import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { findMissingInSafari } from './safari_features.ts';

test('the app uses nothing that the oldest supported Safari lacks, unless there is a fallback', () => {
  const missing = findMissingInSafari(resolve(import.meta.dirname, '..'));
  // For a new fallback, add a row to the table in `safari_features.ts`.
  expect(missing).toEqual([]);
}, 120_000);
