/** Makes a text area as high as its text. Replaces `field-sizing: content`, which Safari supports since 26.2. */
export function fitHeight(field: HTMLTextAreaElement): void {
  if (CSS.supports('field-sizing', 'content')) return;
  // `scrollHeight` is never less than the field's own height. Measuring a copy of height 0 avoids a layout shift.
  const twin = field.cloneNode() as HTMLTextAreaElement;
  Object.assign(twin.style, {
    position: 'absolute',
    visibility: 'hidden',
    height: '0',
    width: `${field.offsetWidth}px`,
  });
  field.after(twin);
  field.style.height = `${twin.scrollHeight + field.offsetHeight - field.clientHeight}px`;
  twin.remove();
}
