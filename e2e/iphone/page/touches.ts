/** How long after a touch Safari lets a page start sounds. */
const touchLasts = 5_000;

let lastTouch = Number.NEGATIVE_INFINITY;
for (const type of ['pointerup', 'touchend', 'click', 'keydown']) {
  const remember = ({ isTrusted }: Event) => {
    if (isTrusted) lastTouch = performance.now();
  };
  addEventListener(type, remember, { capture: true, passive: true });
}

/** `navigator.userActivation` doesn't help: Chromium also counts each `evaluate` of Playwright as a touch. */
export const isTouched = () => performance.now() - lastTouch < touchLasts;
