/**
 * Opens the device's file picker. Resolves with an empty list when the user cancels. Call it in a click handler,
 * because browsers refuse it elsewhere.
 */
export function pickFiles(accept: string, { multiple = false } = {}): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple, hidden: true });
  // Attached to the document, so that the browser doesn't discard the input while the picker is open.
  document.body.append(input);
  const picked = new Promise<File[]>((resolve) => {
    input.addEventListener('change', () => resolve([...(input.files ?? [])]));
    input.addEventListener('cancel', () => resolve([]));
  });
  input.click();
  return picked.finally(() => input.remove());
}
