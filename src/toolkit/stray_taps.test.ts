import { expect, test } from 'vitest';
import { ignoreStrayTaps } from './stray_taps.ts';

ignoreStrayTaps();

let now = 0;

function tap(clientX: number, { pointerType, detail }: PointerEventInit): void {
  const target = document.elementFromPoint(clientX, 50)!;
  target.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType }));
  // In Safari 18.2, the click of a finger says "mouse".
  const init = { bubbles: true, cancelable: true, clientX, clientY: 50, detail, pointerType: 'mouse' };
  for (const event of [new MouseEvent('mousedown', init), new PointerEvent('click', init)]) {
    target.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: now }));
  }
}

const rose = '<button>Rose</button>';
const send = '<button>Send</button>';
const back = '<header><button aria-label="Back">←</button></header>';
const finger = { pointerType: 'touch', detail: 1 };
const mouse = { pointerType: 'mouse', detail: 1 };

interface Second extends PointerEventInit {
  after?: number;
  beside?: number;
  more?: number;
  place?: 'main' | 'ul';
  types?: boolean;
}

test.each<[string, number, [string, string], Second]>([
  ['a double tap on a button that is covered', 1, [rose, send], finger],
  ['five quick taps on a button that is covered', 1, [rose, send], { ...finger, more: 4 }],
  ['a slow double click on a button that is covered', 1, [rose, send], { ...mouse, detail: 2, after: 800 }],
  ['a double tap on a button that stays', 2, [rose, ''], finger],
  ['two taps on the Back buttons of two pages', 2, [back, back], finger],
  ['two taps where a button appears on the surface below the finger', 2, ['', send], finger],
  ['two taps on a list whose entries move', 2, [rose, send], { ...finger, place: 'ul' }],
  ['a later tap', 2, [rose, send], { ...finger, after: 600 }],
  ['a quick tap in another place', 2, [rose, send], { ...finger, beside: 60 }],
  ['a quick click that is no double click', 2, [rose, send], mouse],
  ['a key', 2, [rose, send], { detail: 0 }],
  ['two quick taps with typing between them', 2, [send, send], { ...finger, types: true }],
])('%s: %i taps count', (_, counted, [first, next], second) => {
  const { after = 200, beside = 0, more = 1, place = 'main', types, ...kind } = second;
  let presses = 0;
  let taps = 0;
  const page = document.body.appendChild(document.createElement(place));
  page.style = 'position: fixed; inset: 0';
  const show = (html: string) => {
    page.insertAdjacentHTML('beforeend', html);
    for (const button of page.querySelectorAll('button')) button.style = 'position: fixed; inset: 0; width: 100%';
  };
  page.onmousedown = () => presses++;
  page.onclick = () => {
    taps++;
    show(next);
  };
  show(first);
  now += 10_000;
  tap(50, { ...kind, detail: 1 });
  for (let i = 0; i < more; i++) {
    now += after;
    if (types) page.dispatchEvent(new InputEvent('beforeinput', { bubbles: true }));
    tap(50 + beside, kind);
  }
  page.remove();
  expect([presses, taps]).toEqual([counted, counted]);
});

test('no tap of a series counts on a button that has got another meaning', () => {
  const meanings: string[] = [];
  const page = document.body.appendChild(document.createElement('main'));
  page.innerHTML = '<button style="position: fixed; inset: 0; width: 100%">Leave</button>';
  const button = page.querySelector('button')!;
  button.onclick = () => {
    meanings.push(button.textContent);
    button.textContent = 'Join';
    button.className = 'appears-unasked';
  };
  const tapAfter = (time: number) => {
    now += time;
    tap(50, finger);
  };
  tapAfter(10_000);
  tapAfter(300);
  for (const animation of button.getAnimations()) animation.finish();
  tapAfter(300);
  expect(meanings).toEqual(['Leave']);
  tapAfter(600);
  expect(meanings).toEqual(['Leave', 'Join']);
  page.remove();
});
