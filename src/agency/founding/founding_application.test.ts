import { expect, test } from 'vitest';
import { AgencyApplication } from './founding_application.ts';

test.each([
  ['rejected', 'Não aprovada', true],
  ['approved', 'Agência aprovada', false],
  ['constructor', 'Acompanhamento', false],
])('an application that is %s', (status, statusLabel, canSubmit) => {
  const application = new AgencyApplication({ status, kind: 'new', name: 'Farol' });
  expect(application).toMatchObject({ statusLabel, canSubmit, version: 1 });
});
