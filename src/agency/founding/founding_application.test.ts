import { expect, test } from 'vitest';
import { AgencyApplication } from './founding_application.ts';

test.each([
  ['rejected', 'Não aprovada', true],
  ['approved', 'Agência aprovada', false],
  ['constructor', 'Acompanhamento', false],
])('an application that is %s', (status, statusLabel, canSubmit) => {
  expect(new AgencyApplication({ status })).toMatchObject({ statusLabel, canSubmit, version: 1 });
});
