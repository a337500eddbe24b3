import { type ReactNode, useEffect, useRef, useState } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { showDialog, showMenu, showSheet } from './dialogs.tsx';
import { useKeptScroll } from './kept_scroll.ts';
import { useKeptState } from './kept_state.ts';
import { NavigatorView, PageNavigator, useKeepMounted, usePopGuard, useRoute } from './navigator.tsx';
import { ValueNotifier } from './notifier.ts';
import { followBrowserHistory } from './page_history.ts';
import { pause } from './pause.ts';
import { useSelect } from './use_select.ts';

function Counter({ name }: { name: string }) {
  const [count, setCount] = useState(0);
  const route = useRoute();
  return (
    <button type="button" onClick={() => setCount(count + 1)}>
      {name} {count} {route.isCovered ? 'covered' : route.isTop ? 'top' : 'under'}
    </button>
  );
}

function Form({ onRefused }: { onRefused: () => void }) {
  const [isDirty, setDirty] = useState(true);
  usePopGuard(!isDirty, onRefused);
  return <Button onPress={() => setDirty(false)}>Save</Button>;
}

function Button({ onPress, children }: { onPress: () => void; children: ReactNode }) {
  return (
    <button type="button" onClick={onPress}>
      {children}
    </button>
  );
}

function Player() {
  useKeepMounted(true);
  return <Counter name="player" />;
}

function Choice() {
  const [choice, choose] = useKeptState('choice', 'first');
  return <Button onPress={() => choose('second')}>{choice}</Button>;
}

function Frame({ children }: { children: ReactNode }) {
  return <section aria-label="Frame">{children}</section>;
}

function Probe({ onDraw }: { onDraw: () => void }) {
  onDraw();
  return <p>drawn</p>;
}

const listLength = new ValueNotifier(50);

function List() {
  const area = useRef<HTMLUListElement>(null);
  const length = useSelect(listLength, ({ value }) => value);
  useKeptScroll(area);
  return (
    <ul ref={area} style={{ height: 100, overflow: 'auto' }}>
      {Array.from({ length }, (_, row) => (
        <li key={row} style={{ height: 20 }} />
      ))}
    </ul>
  );
}

const options = {
  generate: (name: string) => ({
    name,
    transition: name === '/sliding' ? ('slide' as const) : ('none' as const),
    render: () => (name === '/list' ? <List /> : <Counter name={name} />),
  }),
  parentOf: (name: string) => ({ '/saques': '/carteira', '/carteira': '/' })[name],
};

let navigator: PageNavigator;
let root: Root;
let untie = () => {};

async function begin(address = '/'): Promise<void> {
  history.pushState(null, '', address);
  navigator = new PageNavigator(options);
  untie = followBrowserHistory(navigator);
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <NavigatorView navigator={navigator} renderFailure={(retry) => <Button onPress={retry}>Again</Button>} />,
  );
  await expect.poll(() => location.pathname).toBe(address);
}

const stack = () => navigator.routes.map((route) => route.name ?? route.kind).join(' ');
/** Waits until the browser's history matches the stack and stays that way. */
async function settled(expected: string, address: string): Promise<void> {
  await expect.poll(() => `${stack()} @${location.pathname}`).toBe(`${expected} @${address}`);
  await pause(30);
  expect(`${stack()} @${location.pathname}`).toBe(`${expected} @${address}`);
}
const visible = (name: string) => page.getByRole('button', { name });

beforeEach(() => begin());
afterEach(() => {
  untie();
  root.unmount();
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

test('a page returns its result; the page below it keeps its state and is inert', async () => {
  await visible('/ 0 top').click();
  const result = navigator.open<string>('/perfil');
  await expect.element(visible('/perfil 0 top')).toBeVisible();
  expect(visible('/ 1').query()).toBeNull();
  navigator.pop('saved');
  expect(await result).toBe('saved');
  await expect.element(visible('/ 1 top')).toBeVisible();
  await settled('/', '/');
});

test('Back closes a page, Forward opens it again and skips routes without an address', async () => {
  void navigator.open('/perfil');
  await settled('/ /perfil', '/perfil');
  void showDialog(navigator, () => <h2>Sure?</h2>);
  await settled('/ /perfil dialog', '/perfil');
  void navigator.open('/carteira');
  await settled('/ /perfil dialog /carteira', '/carteira');

  history.back();
  await settled('/ /perfil dialog', '/perfil');
  history.back();
  await settled('/ /perfil', '/perfil');
  history.back();
  await settled('/', '/');
  history.forward();
  await settled('/ /perfil', '/perfil');
  history.forward();
  await settled('/ /perfil /carteira', '/carteira');
  history.go(-3);
  await settled('/', '/');
});

test("a page with a popup over it isn't asked whether it may close", async () => {
  const refused = vi.fn();
  void navigator.push({ render: () => <Form onRefused={refused} /> });
  await expect.poll(() => navigator.top.guards.size).toBe(1);
  const { top } = navigator;
  const over = { allowed: false };
  top.guards.add(over);
  expect([top.askGuards(), refused.mock.calls.length]).toEqual([false, 0]);
  top.guards.delete(over);
  expect([top.askGuards(), refused.mock.calls.length]).toEqual([false, 1]);
});

test('a page that refuses to close keeps its history entry', async () => {
  const refused = vi.fn();
  void navigator.push({ render: () => <Form onRefused={refused} /> });
  await settled('/ page', '/');
  await expect.element(visible('Save')).toBeVisible();
  history.back();
  await expect.poll(() => refused.mock.calls.length).toBe(1);
  await settled('/ page', '/');
  await visible('Save').click();
  history.back();
  await settled('/', '/');
});

test('routes can be removed from the middle, and each Back still closes one page', async () => {
  void navigator.open('/perfil');
  const middle = navigator.open('/carteira');
  const { top } = navigator;
  void navigator.open('/ranking');
  await settled('/ /perfil /carteira /ranking', '/ranking');
  top.close('gone');
  expect(await middle).toBe('gone');
  await settled('/ /perfil /ranking', '/ranking');
  history.back();
  await settled('/ /perfil', '/perfil');
  history.back();
  await settled('/', '/');
});

test('quick changes end at the right history entry', async () => {
  for (const name of ['/a', '/b', '/c']) void navigator.open(name);
  navigator.pop();
  void navigator.replace('/d');
  await settled('/ /a /d', '/d');
  navigator.pop();
  await Promise.resolve();
  void navigator.open('/e');
  while (navigator.canPop) navigator.pop();
  void navigator.open('/f');
  await settled('/ /f', '/f');
  history.back();
  await settled('/', '/');
});

test('Back during the transition of a page that replaces another closes both', async () => {
  void navigator.open('/a');
  void navigator.replace('/sliding');
  navigator.pop();
  await expect.poll(() => navigator.renderedRoutes.map(({ name }) => name)).toEqual(['/']);
  await visible('/ 0 top').click();
});

test('Forward right after Back opens a new page while the old one is still closing', async () => {
  void navigator.open('/sliding');
  await visible('/sliding 0 top').click();
  await settled('/ /sliding', '/sliding');
  history.back();
  await expect.poll(() => navigator.renderedRoutes.at(-1)?.phase).toBe('leaving');
  history.forward();
  await settled('/ /sliding', '/sliding');
  await expect.poll(() => navigator.renderedRoutes.length).toBe(2);
  await expect.element(visible('/sliding 0 top')).toBeVisible();
});

test('a page opened by its address gets its parents below it, and survives a reload', async () => {
  untie();
  root.unmount();
  await begin('/saques');
  await settled('/ /carteira /saques', '/saques');
  void navigator.open('/perfil');
  await settled('/ /carteira /saques /perfil', '/perfil');
  // Simulates a reload: a new navigator reads the existing history.
  untie();
  navigator = new PageNavigator(options);
  untie = followBrowserHistory(navigator);
  root.render(<NavigatorView navigator={navigator} renderFailure={() => null} />);
  await settled('/ /carteira /saques /perfil', '/perfil');
  await expect.element(visible('/perfil 0 top')).toBeVisible();
  history.go(-2);
  await settled('/ /carteira', '/carteira');
  await expect.element(visible('/carteira 0 top')).toBeVisible();
});

test('after a restart, the new page is the lowest history entry, and Forward opens no old page', async () => {
  for (const name of ['/perfil', '/ajustes']) void navigator.open(name);
  await settled('/ /perfil /ajustes', '/ajustes');
  navigator.restart([{ name: '/' }]);
  await settled('/', '/');
  expect(history.state.number).toBe(0);
  history.forward();
  await new Promise((resolve) => addEventListener('popstate', resolve, { once: true }));
  await settled('/', '/');
  expect(history.state.number).toBe(0);
  void navigator.open('/perfil');
  await settled('/ /perfil', '/perfil');
});

test('the app opens with a malformed address', async () => {
  untie();
  history.pushState(null, '', '/%zz');
  untie = followBrowserHistory(navigator);
  await settled('/%zz', '/%25zz');
});

test("opening the twentieth page doesn't re-render the covered ones", async () => {
  const drawn = vi.fn();
  for (let depth = 0; depth < 20; depth++)
    void navigator.push({ render: () => <Probe onDraw={drawn} />, transition: 'none' });
  await expect.poll(() => drawn.mock.calls.length).toBe(20);
  void navigator.push({ render: () => <Probe onDraw={drawn} />, transition: 'none' });
  await expect.poll(() => document.querySelectorAll('p').length).toBe(21);
  expect(drawn).toHaveBeenCalledTimes(21);
  while (navigator.canPop) navigator.pop();
  await settled('/', '/');
  // All pages had the same address, so only the number shows which entry is current.
  await expect.poll(() => history.state.number).toBe(0);
});

test('only the pages near the top stay mounted, and Back shows all pages in order', async () => {
  const openMany = async (area: string, count: number) => {
    for (let page = 1; page <= count; page++) void navigator.open(`/${area}/${page}`);
    await expect.element(visible(`/${area}/${count} 0 top`)).toBeVisible();
  };
  const goBack = async (area: string, count: number) => {
    for (let page = count; page > 0; page--) {
      await expect.element(visible(`/${area}/${page} 0 top`)).toBeVisible();
      history.back();
      await expect.poll(() => navigator.top.name).not.toBe(`/${area}/${page}`);
    }
  };
  // Two pages must stay mounted: one waits for the result of a dialog, the other has unsaved input.
  await visible('/ 0 top').click();
  const answer = showDialog<string>(navigator, () => 'Which one?');
  const question = navigator.top;
  await openMany('a', 10);
  void navigator.open('/form');
  const form = { allowed: false };
  await visible('/form 0 top').click();
  navigator.top.guards.add(form);

  await openMany('b', 10);
  const drawn = document.querySelectorAll('*').length;
  await openMany('c', 20);
  expect(document.querySelectorAll('*').length).toBe(drawn);
  expect(document.querySelectorAll('button').length).toBeLessThan(10);

  await goBack('c', 20);
  await goBack('b', 10);
  await expect.element(visible('/form 1 top')).toBeVisible();
  form.allowed = true;
  history.back();
  await goBack('a', 10);
  question.close('this');
  expect(await answer).toBe('this');
  await expect.element(visible('/ 1 top')).toBeVisible();
  await settled('/', '/');
});

test('a page with something running stays mounted below many others, and Back still closes it', async () => {
  void navigator.push({ name: '/player', transition: 'none', render: () => <Player /> });
  await visible('player 0 top').click();
  for (let page = 1; page <= 10; page++) void navigator.open(`/a/${page}`);
  await expect.element(visible('/a/10 0 top')).toBeVisible();
  while (navigator.top.name !== '/player') navigator.pop();
  await expect.element(visible('player 1 top')).toBeVisible();
  expect(navigator.maybePop()).toBe(true);
  await settled('/', '/');
});

test('a rebuilt page scrolls to where it was when its content is long enough', async () => {
  const list = () => document.querySelector('ul')!;
  navigator.replaceInPlace(navigator.top, '/list');
  await expect.poll(list).not.toBeNull();
  list().dispatchEvent(new PointerEvent('pointerdown'));
  list().scrollTop = 300;
  await new Promise((resolve) => list().addEventListener('scroll', resolve, { once: true }));
  for (let page = 1; page <= 8; page++) void navigator.open(`/${page}`);
  await expect.poll(list).toBeNull();
  listLength.value = 1;
  while (navigator.canPop) navigator.pop();
  await expect.poll(list).not.toBeNull();
  expect(list().scrollTop).toBe(0);
  listLength.value = 50;
  await expect.poll(() => list().scrollTop).toBe(300);
  await settled('/list', '/list');
});

test('a choice on a page survives when the page is unmounted below many others', async () => {
  void navigator.push({ name: '/choice', transition: 'none', render: () => <Choice /> });
  await visible('first').click();
  for (let page = 1; page <= 10; page++) void navigator.open(`/a/${page}`);
  await expect.poll(() => document.body.textContent).not.toContain('second');
  while (navigator.top.name !== '/choice') navigator.pop();
  await expect.element(visible('second')).toBeVisible();
  // A pending move of the history would reach the next test.
  await settled('/ /choice', '/choice');
});

test('beyond a hundred pages, history entries store the topmost ones, and the first page stays reachable', async () => {
  const openUpTo = async (last: number) => {
    for (let page = navigator.routes.length; page <= last; page++) void navigator.open(`/${page}`);
    await expect.poll(() => location.pathname).toBe(`/${last}`);
    return JSON.stringify(history.state).length;
  };
  const size = await openUpTo(110);
  expect(Math.abs((await openUpTo(130)) - size)).toBeLessThan(100);
  const middle = navigator.routes[120]!;
  middle.close();
  await expect.poll(() => JSON.stringify(history.state)).not.toContain(middle.id);

  // Simulates a reload: a new navigator reads the existing history.
  untie();
  navigator = new PageNavigator(options);
  untie = followBrowserHistory(navigator);
  root.render(<NavigatorView navigator={navigator} renderFailure={() => null} />);
  const names = Array.from({ length: 101 }, (_, above) => `/${30 + above}`).filter((name) => name !== middle.name);
  await settled(['/', ...names].join(' '), '/130');
  history.go(-11);
  await settled(['/', ...names.slice(0, 90)].join(' '), '/119');
  history.forward();
  await expect.poll(() => navigator.top.name).toBe('/121');
  // The stack is higher than the browser's history is long.
  while (navigator.canPop) navigator.pop();
  await settled('/', '/');
  void navigator.open('/perfil');
  await settled('/ /perfil', '/perfil');
  history.back();
  await settled('/', '/');
});

test('dialogs, sheets and menus: result, Escape, tap outside, focus and closing animation', async () => {
  await visible('/ 0 top').click();
  const opener = document.activeElement!;

  const confirmed = showDialog<boolean>(navigator, (route) => (
    <>
      <h2>Leave the room?</h2>
      <Button onPress={() => route.close(true)}>Leave</Button>
    </>
  ));
  await expect.element(page.getByRole('dialog', { name: 'Leave the room?' })).toBeVisible();
  const shownWhenAnswered = confirmed.then(() => document.querySelector('[role=dialog]') !== null);
  await visible('Leave').click();
  expect(await confirmed).toBe(true);
  // The dialog leaves the stack immediately, and the screen after its animation.
  expect(await shownWhenAnswered).toBe(true);
  await expect.poll(() => document.querySelector('[role=dialog]')).toBeNull();
  expect(document.activeElement).toBe(opener);

  const sheet = showSheet(navigator, () => <input aria-label="Name" />, { label: 'Edit' });
  await expect.element(page.getByRole('dialog', { name: 'Edit' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(await sheet).toBeUndefined();

  const choice = showMenu(navigator, opener, [
    { value: 'mute', label: 'Mute' },
    { value: 'block', label: 'Block' },
  ]);
  await expect.element(page.getByRole('menuitem', { name: 'Mute' })).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(await choice).toBe('block');

  const stubborn = showDialog(navigator, () => <h2>Wait</h2>, { dismissible: false });
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await page.elementLocator(document.documentElement).click({ position: { x: 5, y: 5 } });
  expect(stack()).toBe('/ dialog');
  history.back();
  expect(await stubborn).toBeUndefined();
});

function Order() {
  const [state, setState] = useState('open');
  return (
    <>
      <Button onPress={() => {}}>Back</Button>
      <p>
        {state !== 'sent' && (
          <button type="button" disabled={state === 'busy'} onClick={() => setState('busy')}>
            Order
          </button>
        )}
      </p>
      <Button onPress={() => setState(state === 'busy' ? 'open' : 'sent')}>Answer</Button>
    </>
  );
}

test('the focus stays in place when the pressed button is disabled, enabled again, or removed', async () => {
  void showDialog(navigator, () => <Order />, { label: 'Shop' });
  await expect.element(visible('Order')).toBeVisible();
  const answer = () => visible('Answer').element() as HTMLElement;
  const order = visible('Order').element() as HTMLElement;
  const isLost = () => document.activeElement === document.body || document.activeElement === order;
  order.focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(isLost).toBe(false);
  answer().click();
  await expect.poll(() => document.activeElement).toBe(order);
  answer().click();
  await expect.poll(isLost).toBe(false);
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(answer());
});

function Late() {
  const [isThere, setThere] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setThere(true), 50);
    return () => clearTimeout(timer);
  }, []);
  return isThere ? <h2>Recharge</h2> : 'Loading';
}

test('a sheet takes its accessible name from a heading that loads later', async () => {
  void showSheet(navigator, () => <Late />);
  await expect.element(page.getByRole('dialog', { name: 'Recharge' })).toBeVisible();
});

test("routes without an address are wrapped in the app's `unnamedFrame`", async () => {
  root.render(<NavigatorView navigator={navigator} unnamedFrame={Frame} renderFailure={() => null} />);
  const framed = page.getByRole('region', { name: 'Frame' });
  await expect.element(visible('/ 0 top')).toBeVisible();
  expect(framed.query()).toBeNull();
  void navigator.push({ render: () => 'A form' });
  await expect.element(framed).toHaveTextContent('A form');
  void showDialog(navigator, () => 'A question');
  await expect.element(framed.filter({ hasText: 'A question' })).toBeInTheDocument();
});

test('a page that throws leaves the others alone and can be retried', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let isBroken = true;
  const draw = () => {
    if (isBroken) throw new Error('broken');
  };
  void navigator.push({ render: () => <Probe onDraw={draw} /> });
  await expect.element(visible('Again')).toBeVisible();
  isBroken = false;
  await visible('Again').click();
  await expect.element(page.getByText('drawn')).toBeVisible();
});
