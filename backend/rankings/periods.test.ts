import { expect, test } from 'vitest';
import { daily, monthly, weekly } from './periods.ts';

test.each([
  ['daily', '2026-03-01T02:59:59Z', '2026-02-28T03:00:00Z', '2026-03-01T03:00:00Z'],
  ['weekly', '2026-03-02T02:59:59Z', '2026-02-23T03:00:00Z', '2026-03-02T03:00:00Z'],
  ['weekly', '2026-03-02T03:00:00Z', '2026-03-02T03:00:00Z', '2026-03-09T03:00:00Z'],
  ['monthly', '2026-01-01T02:00:00Z', '2025-12-01T03:00:00Z', '2026-01-01T03:00:00Z'],
] as const)('the %s period around %s begins and ends at midnight in São Paulo', (name, moment, start, end) => {
  const period = { daily, weekly, monthly }[name];
  const found = period.startOf(Date.parse(moment));
  expect([found, period.endOf(found)]).toEqual([Date.parse(start), Date.parse(end)]);
});
