/**
 * Opens the device's picker for files; none when the person turns away. Has to be called in a tap: browsers open the
 * picker only then.
 */
export function pickFiles(accept: string, { multiple = false } = {}): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple, hidden: true });
  // In the page, so that the browser keeps it while the picker is open.
  document.body.append(input);
  const picked = new Promise<File[]>((resolve) => {
    input.addEventListener('change', () => resolve([...(input.files ?? [])]));
    input.addEventListener('cancel', () => resolve([]));
  });
  input.click();
  return picked.finally(() => input.remove());
}
