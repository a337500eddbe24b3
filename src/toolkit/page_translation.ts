/**
 * Keeps the app working while the browser translates the page. Translators replace, merge and move text nodes, but React
 * keeps the original nodes: it would fail when it removes one or inserts something before it, and new values would stay
 * invisible. So when React needs a text that is gone, the element's original texts come back. The translator sees them and
 * translates them again.
 *
 * A text that is its element's only child is replaced as a whole by React, so it only needs this if the translator has
 * moved its words to another place in the sentence.
 */
export function allowPageTranslation(): void {
  /** The children that React has placed in elements with text beside other children, in their order. */
  const childLists = new WeakMap<Node, Node[]>();
  const texts = new WeakMap<Node, { parent: Node; value: string | null }>();
  /** The texts of elements without other children. */
  const onlyTexts = new WeakMap<Node, string | null>();

  const { insertBefore, removeChild } = Node.prototype;
  const nodeValue = Object.getOwnPropertyDescriptor(Node.prototype, 'nodeValue')!;
  const textContent = Object.getOwnPropertyDescriptor(Node.prototype, 'textContent')!;

  /** Whether a translator has moved words of this element to another place in the sentence. */
  const isMovedAway = (node: Node) => node instanceof Element && node.querySelector('font:empty') !== null;

  const undoTranslation = (parent: Node) => {
    const children = childLists.get(parent);
    if (!children?.some((child) => texts.has(child) && child.parentNode !== parent)) return;
    for (const child of [...parent.childNodes]) {
      const isTranslation = child instanceof Text || (child instanceof Element && child.localName === 'font');
      if (isTranslation && !children.includes(child)) removeChild.call(parent, child);
    }
    let next: Node | null = null;
    for (const child of children.toReversed()) {
      const text = texts.get(child);
      if (text) {
        insertBefore.call(parent, child, next);
        nodeValue.set!.call(child, text.value);
      }
      if (child.parentNode === parent) next = child;
    }
    // For another word order, Chrome puts words into a copy of their element, which has just been removed.
    for (const translation of (parent as Element).querySelectorAll('font')) {
      const element = translation.closest(':not(font)');
      const text = element && onlyTexts.get(element);
      if (text) textContent.set!.call(element, text);
      else if (element) undoTranslation(element);
    }
  };

  const place = <Child extends Node>(parent: Node, child: Child, next: Node | null): Child => {
    if (next && next.parentNode !== parent) undoTranslation(parent);
    // Safari's translator also removes elements.
    insertBefore.call(parent, child, next?.parentNode === parent ? next : null);
    const others = childLists.get(parent)?.filter((node) => node !== child);
    if (child instanceof Text) texts.set(child, { parent, value: child.data });
    if (others) childLists.set(parent, others.toSpliced(next ? others.indexOf(next) : others.length, 0, child));
    else if (child instanceof Text) childLists.set(parent, [...parent.childNodes]);
    return child;
  };

  Node.prototype.appendChild = function <Child extends Node>(child: Child) {
    return place(this, child, null);
  };
  Node.prototype.insertBefore = function <Child extends Node>(child: Child, next: Node | null) {
    return place(this, child, next);
  };
  Node.prototype.removeChild = function <Child extends Node>(child: Child) {
    // The translation of a text may also contain its neighbours.
    if (child.parentNode !== this || texts.has(child) || isMovedAway(child)) undoTranslation(this);
    if (child.parentNode === this) removeChild.call(this, child);
    const others = childLists.get(this)?.filter((node) => node !== child);
    if (others) childLists.set(this, others);
    return child;
  };
  Object.defineProperty(Node.prototype, 'nodeValue', {
    ...nodeValue,
    set(this: Node, value: string | null) {
      const text = texts.get(this);
      if (text) {
        undoTranslation(text.parent);
        text.value = value;
      } else if (this.parentNode && onlyTexts.has(this.parentNode)) onlyTexts.set(this.parentNode, value);
      nodeValue.set!.call(this, value);
    },
  });
  Object.defineProperty(Node.prototype, 'textContent', {
    ...textContent,
    set(this: Node, value: string | null) {
      if (this.parentNode && isMovedAway(this)) undoTranslation(this.parentNode);
      onlyTexts.set(this, value);
      textContent.set!.call(this, value);
    },
  });
}
