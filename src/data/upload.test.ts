import { expect, test, vi } from 'vitest';
import { uploadWithProgress } from './upload.ts';

test('an upload that was redirected is rejected', async () => {
  const upload = () => uploadWithProgress('/', { body: 'photo' }, () => {});
  expect(await upload()).toBeInstanceOf(Response);
  vi.spyOn(XMLHttpRequest.prototype, 'responseURL', 'get').mockReturnValue('https://elsewhere.test/');
  await expect(upload()).rejects.toThrow();
});
