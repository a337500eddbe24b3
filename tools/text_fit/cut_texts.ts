/** A text of the app that doesn't fit into its place. */
export interface Misfit {
  /**
   * "cut", "shaved" (marks above or below letters are cut), "outside" of its button or the screen, "over" another text,
   * or "broken" within a word.
   */
  fault: string;
  /**
   * For an overlap, both texts, joined by " / ".
   */
  text: string;
  place: string;
}

/** Runs in the page: checks all visible texts. `texts` are the app's own; users' texts may be cut. */
export function findMisfits(texts: string[]): Misfit[] {
  // Texts with a numbered gap such as "{0}" appear on screen with something filled in, so they
  // can't be looked up as they are and become patterns below.
  const fixed = new Set(texts.filter((text) => !/\{\d+\}/.test(text)));
  const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  // "Olá, {0}!" becomes /^Olá, [^]*!$/. A text needs more than two characters besides its gaps:
  // "{0}: {1}" leaves only ":", and its pattern would claim any user's text with a colon and a
  // space.
  const patterns = texts
    .filter((text) => /\{\d+\}/.test(text) && text.replace(/\{\d+\}/g, '').trim().length > 2)
    .map((text) => new RegExp(`^${escaped(text).replace(/\\\{\d+\\\}/g, '[^]*')}$`));
  const isOwn = (text: string) => fixed.has(text) || patterns.some((pattern) => pattern.test(text));

  // Names up to three elements, the outermost first. Of a class like "_button_x1_5" it keeps
  // "button"; elements without such a class are passed over and don't count.
  const placeOf = (element: Element): string => {
    const names = [];
    for (let at: Element | null = element; at && names.length < 3; at = at.parentElement) {
      const name = [...at.classList].find((name) => name.startsWith('_'))?.split('_')[1];
      if (name) names.unshift(name);
    }
    return names.join(' ');
  };
  const isClipping = (overflow: string) => overflow === 'hidden' || overflow === 'clip';
  const isScrolling = (overflow: string) => overflow === 'auto' || overflow === 'scroll';

  // Users' texts are kept too, with `own` false, because a text of the app may overlap them.
  interface Seen {
    element: Element;
    text: string;
    lines: DOMRect[];
    own: boolean;
  }
  const seen: Seen[] = [];
  const found: Misfit[] = [];
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const text = node.textContent!.replace(/\s+/g, ' ').trim();
    const element = node.parentElement!;
    if (!text || /^(STYLE|SCRIPT|NOSCRIPT|OPTION)$/.test(element.tagName)) continue;
    if (!element.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue;
    const range = document.createRange();
    range.selectNodeContents(node);
    const area = range.getBoundingClientRect();
    if (area.width < 2 || area.height < 2) continue;
    // A filled-in text can be split into several text nodes, none of which matches a pattern
    // alone. The text of the whole element then decides.
    const whole = element.textContent!.replace(/\s+/g, ' ').trim();
    const own = isOwn(text) || isOwn(whole);

    // The nearest edges that clip the text, up to the first scrollable element.
    let [left, right, top, bottom] = [-Infinity, Infinity, -Infinity, Infinity];
    // `isForReaders` marks text in a box of at most one pixel or clipped away entirely, which is
    // meant for screen readers and has no layout to check.
    let [scrollsAcross, scrollsDown, isForReaders] = [false, false, false];
    for (let at: Element | null = element; at && at !== document.body; at = at.parentElement) {
      const { overflowX, overflowY, overflowClipMargin, position, clipPath } = getComputedStyle(at);
      const box = at.getBoundingClientRect();
      if ((box.width <= 1 && box.height <= 1) || clipPath === 'inset(50%)') isForReaders = true;
      // From the first scrollable ancestor on, clipping in that direction no longer counts, since
      // the user can scroll the text into view. The other direction is still checked.
      scrollsAcross ||= isScrolling(overflowX);
      scrollsDown ||= isScrolling(overflowY);
      if (!scrollsAcross && isClipping(overflowX))
        [left, right] = [Math.max(left, box.left), Math.min(right, box.right)];
      // The margin lets content show beyond the box, but only with "clip", not with "hidden". A
      // value that doesn't start with a number counts as 0.
      const beyond = overflowX === 'clip' && overflowY === 'clip' ? parseFloat(overflowClipMargin) || 0 : 0;
      if (!scrollsDown && isClipping(overflowY))
        [top, bottom] = [Math.max(top, box.top - beyond), Math.min(bottom, box.bottom + beyond)];
      // A fixed element is placed relative to the screen, so the overflow of elements further out
      // normally doesn't clip it.
      if (position === 'fixed') break;
    }
    if (isForReaders) continue;
    const points = [0.05, 0.5, 0.95].map(
      (part) => [area.left + area.width * part, area.top + area.height / 2] as const,
    );
    // Three points along the middle of the text are tried. One that hits the element, its ancestor
    // or its descendant is enough to count as visible. Outside the screen there is no hit, which
    // counts as covered.
    const isCovered = points.every(([x, y]) => {
      const hit = document.elementFromPoint(x, y);
      return !hit || !(hit.contains(element) || element.contains(hit));
    });
    // Skips texts that are scrolled away or covered by a sheet. Elements without pointer events can't be checked this
    // way.
    if (isCovered && getComputedStyle(element).pointerEvents !== 'none') continue;
    seen.push({ element, text, lines: [...range.getClientRects()], own });
    if (!own) continue;

    const report = (fault: string) => found.push({ fault, text: isOwn(text) ? text : whole, place: placeOf(element) });
    // Letters may overflow their line a little, more in some scripts.
    const slack = parseFloat(getComputedStyle(element).fontSize) * 0.3;
    // Sideways one pixel is tolerated, up and down 30% of the font size: 4.8 pixels at 16.
    const isCut =
      area.left < left - 1 || area.right > right + 1 || area.top < top - slack || area.bottom > bottom + slack;
    const ink = inkOf(element, text, area);
    const button = element.closest('button, a, [role=button], [role=tab], label')?.getBoundingClientRect();
    const leaves =
      button && (area.left < button.left - 1 || area.right > button.right + 1 || area.bottom > button.bottom + slack);
    // Only the first fault that applies is reported, so a cut text isn't listed again as leaving
    // its button. A broken word is independent of these and can be added.
    if (isCut) report('cut');
    else if (ink.top < top - 0.6 || ink.bottom > bottom + 0.6) report('shaved');
    else if (leaves) report('outside its button');
    else if (!scrollsAcross && (area.left < -1 || area.right > innerWidth + 1)) report('outside the screen');
    if (breaksWord(node as Text, text)) report('broken');
  }

  // Compares each pair once. It needs the complete list, so it can't be part of the loop above.
  for (const [index, one] of seen.entries()) {
    for (const other of seen.slice(index + 1)) {
      if (!one.own && !other.own) continue;
      // An element contains itself, so this also skips two text nodes of the same element.
      if (one.element.contains(other.element) || other.element.contains(one.element)) continue;
      if (!one.lines.some((line) => other.lines.some((below) => meets(one.element, line, other.element, below))))
        continue;
      found.push({
        fault: 'over',
        text: `${one.text} / ${other.text}`,
        place: `${placeOf(one.element)} / ${placeOf(other.element)}`,
      });
    }
  }

  // Placeholders aren't text nodes, so the walk above misses them. Their width is measured on a
  // canvas instead.
  for (const field of document.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>('[placeholder]')) {
    if (field.value || !field.checkVisibility() || !isOwn(field.placeholder)) continue;
    const { font, letterSpacing, paddingLeft, paddingRight } = getComputedStyle(field, '::placeholder');
    const pen = document.createElement('canvas').getContext('2d')!;
    Object.assign(pen, { font, letterSpacing });
    const own = getComputedStyle(field);
    const room = field.clientWidth - parseFloat(own.paddingLeft) - parseFloat(own.paddingRight);
    const width = pen.measureText(field.placeholder).width + parseFloat(paddingLeft) + parseFloat(paddingRight);
    // A text area 100 pixels high with lines of 24 has room for 4. The line height "normal" isn't
    // a number, and the field then counts as one line.
    const lines = Math.max(1, Math.floor(field.clientHeight / (parseFloat(own.lineHeight) || field.clientHeight)));
    if (width > room * lines + 1) found.push({ fault: 'cut', text: field.placeholder, place: placeOf(field) });
  }
  // The functions below are hoisted, so they can follow the return. They are nested because code
  // that runs in the page can't reach the rest of this module.
  return found;

  /**
   * Returns the real height of the letters. Accents on capitals and dots below letters can be outside a narrow line.
   */
  function inkOf(element: Element, text: string, area: DOMRect): { top: number; bottom: number } {
    const { font, fontSize, textTransform } = getComputedStyle(element);
    const pen = document.createElement('canvas').getContext('2d')!;
    pen.font = font;
    // The text's area spans the font's full ascent and descent around the baseline. Taking these
    // off gives the baseline, from which the drawn letters are measured.
    const { fontBoundingBoxAscent, fontBoundingBoxDescent } = pen.measureText(text);
    // Measured at 200 pixels, because small letters are only measured in whole pixels.
    pen.font = font.replace(fontSize, '200px');
    // A canvas ignores `text-transform`, and capitals are taller. With a font size of 16 the scale
    // is 0.08, so letters that rise 150 above the baseline here really rise 12 pixels.
    const drawn = pen.measureText(textTransform === 'uppercase' ? text.toUpperCase() : text);
    const scale = parseFloat(fontSize) / 200;
    return {
      top: area.top + fontBoundingBoxAscent - drawn.actualBoundingBoxAscent * scale,
      bottom: area.bottom - fontBoundingBoxDescent + drawn.actualBoundingBoxDescent * scale,
    };
  }

  /** Whether two visible lines overlap. */
  function meets(one: Element, line: DOMRect, other: Element, below: DOMRect): boolean {
    // Negative if the lines are apart.
    const across = Math.min(line.right, below.right) - Math.max(line.left, below.left);
    const down = Math.min(line.bottom, below.bottom) - Math.max(line.top, below.top);
    // Line boxes often touch without their letters doing so. Lines of 20 and 30 pixels must share
    // 8 in height, two of 10 pixels only 4.
    if (across < 3 || down < Math.min(line.height * 0.4, below.height * 0.4, 8)) return false;
    // The middle of the shared area. If something covers either text there, a user doesn't see
    // them collide.
    const x = Math.max(line.left, below.left) + across / 2;
    const y = Math.max(line.top, below.top) + down / 2;
    return !isHidden(one, x, y) && !isHidden(other, x, y);
  }

  /** Whether another element with a background covers this place. */
  function isHidden(element: Element, x: number, y: number): boolean {
    // The list starts with the topmost element. Reaching the text's own element or a relative
    // means that nothing before it hid the text.
    for (const above of document.elementsFromPoint(x, y)) {
      if (above.contains(element) || element.contains(above)) return false;
      const { backgroundColor, backgroundImage } = getComputedStyle(above);
      if (backgroundImage !== 'none' || !/^transparent$|, 0\)$|\/ 0\)$/.test(backgroundColor)) return true;
    }
    return false;
  }

  /** Whether a line ends in the middle of a word without a hyphen. */
  function breaksWord(node: Text, text: string): boolean {
    // Skips texts without six letters in a row, and Thai, Lao, Japanese, Chinese and Korean, where
    // a line may end between characters of a word.
    if (!/\p{L}{6}/u.test(text) || /[\u0e00-\u0eff\u3040-\u30ff\u4e00-\u9fff\uac00-\ud7af]/.test(text)) return false;
    const range = document.createRange();
    // The top of a single character, or undefined if it isn't laid out.
    const topOf = (index: number) => {
      range.setStart(node, index);
      range.setEnd(node, index + 1);
      return range.getClientRects()[0]?.top;
    };
    // A word is broken if its last character is over 4 pixels lower than its first. Hyphens, also
    // soft ones, aren't letters, so the parts around them count as separate words. Positions come
    // from the raw `node.data`, as the range needs them, not from the shortened `text`.
    return [...node.data.matchAll(/[\p{L}\p{M}]{4,}/gu)].some(({ index, 0: word }) => {
      const [first, last] = [topOf(index), topOf(index + word.length - 1)];
      return first !== undefined && last !== undefined && last > first + 4;
    });
  }
}
