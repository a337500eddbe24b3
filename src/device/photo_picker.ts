/**
 * Opens the device's picker for one image; nothing when the person turns away. Has to be called in a tap: browsers open
 * the picker only then.
 */
export function pickPhoto(): Promise<File | undefined> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = 'image/*';
  input.hidden = true;
  // In the page, so that the browser keeps it while the picker is open.
  document.body.append(input);
  const picked = new Promise<File | undefined>((resolve) => {
    input.addEventListener('change', () => resolve(input.files?.[0]));
    input.addEventListener('cancel', () => resolve(undefined));
  });
  input.click();
  return picked.finally(() => input.remove());
}
