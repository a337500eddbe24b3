/**
 * Keeps the app working while the browser translates the page. Translators replace text nodes with `<font>` elements,
 * but React keeps the original nodes. Without this, it would fail when it removes one or inserts something before it,
 * and new values would stay invisible.
 */
export function allowPageTranslation(): void {
  /** The `<font>` element in place of each replaced text. */
  const translations = new WeakMap<Node, Element>();

  const observer = new MutationObserver((changes) => {
    for (const { type, target, addedNodes, removedNodes, previousSibling } of changes) {
      if (type === 'characterData') {
        // The translator sees the new text and translates it again.
        translations.get(target)?.replaceWith(target);
        continue;
      }
      const translation = addedNodes[0] ?? previousSibling;
      if (!(translation instanceof Element && translation.localName === 'font')) continue;
      for (const text of removedNodes) {
        if (!(text instanceof Text) || text.parentNode) continue;
        translations.set(text, translation);
        observer.observe(text, { characterData: true });
      }
    }
  });
  observer.observe(document, { childList: true, subtree: true });

  const shown = <Child extends Node>(node: Child) => (!node.parentNode && translations.get(node)) || node;
  const { insertBefore, removeChild } = Node.prototype;
  Node.prototype.insertBefore = function <Child extends Node>(node: Child, next: Node | null) {
    return insertBefore.call(this, node, next && shown(next)) as Child;
  };
  Node.prototype.removeChild = function <Child extends Node>(child: Child) {
    removeChild.call(this, shown(child));
    return child;
  };
}
