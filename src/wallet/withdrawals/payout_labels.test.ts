import { expect, test } from 'vitest';
import { resetLabel } from './payout_labels.ts';

test.each([
  ['America/Sao_Paulo', '04/01 00:00'],
  ['Asia/Tokyo', '04/01 12:00'],
])('the time of a reset is shown in the time zone %s', (timeZone, label) => {
  expect(resetLabel(new Date('2027-01-04T03:00:00Z'), timeZone)).toBe(label);
});

test('a reset in a time zone that the browser does not know is shown in local time', () => {
  expect(resetLabel(new Date(2027, 0, 7, 9, 5), 'Orvik/Nowhere')).toBe('07/01 09:05');
});
