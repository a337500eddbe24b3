/** As high as its text: what `field-sizing: content` does, which Safari has only since 26.2. */
export function fitHeight(field: HTMLTextAreaElement): void {
  if (CSS.supports('field-sizing', 'content')) return;
  // A field only tells how high its text is when it is lower itself. Its twin is: nothing around the field moves.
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
