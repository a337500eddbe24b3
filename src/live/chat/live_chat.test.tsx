/*
 * Runs the chat's history and composer together in a real browser against a fake live. Lines enter
 * through the fake socket, and sent lines are answered by the fake backend. `enter` builds the
 * page and returns helpers to add lines and to wait for the newest one. Rendering is asynchronous,
 * so the tests wait for a visible result before they measure or go on.
 */
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { maxLiveChatLength as max } from '../../../contract/text_lengths.ts';
import { LivePerson } from '../../people/live_person.ts';
import { chatLine, FakeLive, person } from '../../testing/fake_live.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import type { RoomActions, RoomPage } from '../shared/room_page_types.ts';
import { ChatDraft } from './chat_draft.ts';
import { LiveChatComposer } from './live_chat_composer.tsx';
import { LiveChatHistory } from './live_chat_history.tsx';

let root: Root;
// Unmounts before the document is emptied, so that React removes its own nodes and runs the
// cleanup of its effects.
afterEach(() => {
  vi.restoreAllMocks();
  root.unmount();
  document.body.replaceChildren();
});

/**
 * `actions` holds the room actions that a test needs. Without any, the page gets an empty object.
 */
async function enter(actions: Partial<RoomActions> = {}) {
  const live = new FakeLive();
  await live.watch();
  const notice = vi.fn();
  const newestHeight = vi.fn();
  const room = { controller: live.controller, draft: new ChatDraft(), actions, notice };
  // The cast hides that just some fields of a page are present. A component that starts to read
  // another one finds it undefined here, and it has to be added.
  const parts = Object.assign(new Notifier(), room) as unknown as RoomPage;
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <>
      <div style={{ width: 360, height: 160 }}>
        <LiveChatHistory page={parts} compact onNewestHeight={newestHeight} />
      </div>
      <LiveChatComposer page={parts} form="phone" />
    </>,
  );
  const say = (...lines: object[]) => live.socket.say({ type: 'messages', messages: lines });
  const rows = () => [...document.querySelectorAll('li')];
  // Looks at the last row alone, so it also proves that the line is the newest one shown.
  const shows = (text: string) => expect.poll(() => rows().at(-1)?.textContent).toContain(text);
  return { live, notice, newestHeight, say, rows, shows };
}

test('lines are shown in the order of the chat, and a new line renders one row', async () => {
  const { say, rows, shows } = await enter();
  for (let id = 105; id <= 110; id++) say(chatLine(id));
  await shows('linha 110');
  const before = rows();
  const names = vi.spyOn(LivePerson.prototype, 'name', 'get');
  say(chatLine(112));
  await shows('linha 112');
  // The number of times that rendering one row reads a name. It serves as the unit for the check
  // below.
  const readsOfOneRow = names.mock.calls.length;
  say(chatLine(111));
  await expect.poll(() => rows().at(-2)?.textContent).toContain('linha 111');
  // Twice the unit means that the second line, too, rendered just its own row. Rendering the old
  // rows again would add their reads.
  expect(names.mock.calls.length).toBe(2 * readsOfOneRow);
  expect(rows().slice(0, 6)).toEqual(before);
});

test('HTML in names and lines is shown as text', async () => {
  const { say, rows, shows } = await enter();
  const text = '<img src=x onerror=alert(1)> https://exemplo.com';
  say(chatLine(101, text, { user: person('eva', '<b>Eva</b>') }));
  await shows(text);
  expect(rows()[0]!.querySelector('b, a, img')).toBeNull();
});

test('the number of gifts stays in one line, even beside a long name', async () => {
  const { say, rows, shows } = await enter();
  const gift = { id: 'rose', name: 'Rosa', quantity: 9999 };
  say(chatLine(101, '', { type: 'gift', gift, user: person('eva', 'Donaudampfschifffahrtsgesellschaftskapitänin') }));
  await shows('× 9999');
  // A range gives a rectangle for each line that its text is broken into. A single distinct `top`
  // therefore means that the amount didn't wrap.
  const amount = document.createRange();
  amount.selectNodeContents(rows()[0]!.querySelector('b')!);
  expect(new Set([...amount.getClientRects()].map(({ top }) => top)).size).toBe(1);
});

test('new lines are held back while the user reads older ones', async () => {
  const { say, rows, shows } = await enter();
  say(...Array.from({ length: 20 }, (_, index) => chatLine(101 + index)));
  await shows('linha 120');
  const scroller = document.querySelector('ol')!.parentElement!;
  // The scroller stands at 0 on the newest line, and older lines have negative positions.
  scroller.scrollTop = -100;
  const read = rows().at(-4)!;
  // All 20 rows must be there before the position is measured, or rows added later could move the
  // line.
  await expect.poll(() => rows().length).toBe(20);
  const place = read.getBoundingClientRect().top;
  say(chatLine(121));
  // A trial click waits until the button can be clicked but doesn't press it, so the new line is
  // still held back afterwards.
  await page.getByRole('button', { name: 'Novas mensagens' }).click({ trial: true });
  expect(rows().at(-1)!.textContent).toContain('linha 120');
  // The line being read must not move by a single pixel when another one arrives.
  expect(read.getBoundingClientRect().top).toBe(place);

  await page.getByRole('button', { name: 'Novas mensagens' }).click();
  await shows('linha 121');
  expect(scroller.scrollTop).toBe(0);

  // The user scrolls back to the newest line.
  scroller.scrollTop = -100;
  await expect.poll(() => rows().length).toBe(21);
  say(chatLine(122));
  await expect.element(page.getByRole('button', { name: 'Novas mensagens' })).toBeVisible();
  scroller.scrollTop = 0;
  await shows('linha 122');
  say(chatLine(123));
  await shows('linha 123');

  // All lines that were visible have been dropped from the room's list.
  scroller.scrollTop = -100;
  await expect.poll(() => rows().length).toBe(23);
  // These 50 lines push out the ones on screen. Nothing is left to hold the place for, so the
  // newest, 124 + 49 = 173, is shown although the user had scrolled back.
  say(...Array.from({ length: 50 }, (_, index) => chatLine(124 + index)));
  await shows('linha 173');
});

test('the list is a single tab stop, and the arrow keys move through it while new lines are held back', async () => {
  const openSafety = vi.fn();
  const { say, shows } = await enter({ openProfile: vi.fn(), openSafety });
  say(chatLine(101), chatLine(102), chatLine(103));
  await shows('linha 103');
  await userEvent.keyboard('{Tab}');
  // The first key goes to the newest line, 103, the second to 102, and the third from its text to
  // its portrait. Of the three portraits, that is the one at index 1.
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{ArrowLeft}');
  await expect.element(page.getByRole('button', { name: /Ver perfil/ }).nth(1)).toHaveFocus();
  say(...Array.from({ length: 30 }, (_, index) => chatLine(104 + index)));
  await expect.element(page.getByRole('button', { name: 'Novas mensagens' })).toBeVisible();
  await userEvent.keyboard('{ArrowRight}{ArrowUp}{Enter}');
  expect(openSafety.mock.lastCall?.[0].message.text).toBe('linha 101');

  // One Tab leaves the list, however many lines it has. The next one reaches the chat field, and
  // by then the held lines up to 133 are shown.
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('button', { name: 'Novas mensagens' })).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('textbox')).toHaveFocus();
  await shows('linha 133');
});

test('onNewestHeight is called when the height of the newest line changes', async () => {
  const { say, newestHeight, shows } = await enter();
  say(chatLine(101));
  await shows('linha 101');
  say(chatLine(102));
  await shows('linha 102');
  // Two lines were added but there was one call, since the second line is as high as the first.
  await expect.poll(() => newestHeight.mock.calls.length).toBe(1);
  say(chatLine(103, 'uma linha tão comprida que não cabe na largura do balão'));
  await expect.poll(() => newestHeight.mock.calls.length).toBe(2);
  const [[one], [two]] = newestHeight.mock.calls as [[number], [number]];
  // The long text wraps, so its line must be clearly higher. The margin of 10 pixels rules out
  // mere rounding.
  expect(two).toBeGreaterThan(one + 10);
});

test('the cursor stays after pasted text whose white space is shortened', async () => {
  await enter();
  const field = page.getByRole('textbox');
  await field.fill('gente');
  const element = field.element() as HTMLTextAreaElement;
  element.setSelectionRange(0, 0);
  // Inserts the whole text in one step, as pasting does. The cursor is then at 14 in the raw text
  // but belongs at 10 once the spaces are shortened. If it were wrong, "boa " would land inside
  // another word.
  document.execCommand('insertText', false, 'Oi,    minha  ');
  await userEvent.keyboard('boa ');
  await expect.element(field).toHaveValue('Oi, minha boa gente');
});

test('Enter sends the line and keeps the focus, and a refused line stays in the field', async () => {
  const { live, notice, shows } = await enter();
  // The backend answers with the text it received, so the row that appears shows what was really
  // sent.
  live.backend.on('POST', '/lives/:id/chat', ({ body }) => ({ message: chatLine(101, String(body!.text)) }));
  const field = page.getByRole('textbox');
  await field.fill(`Olá,\n${'a'.repeat(max)}`);
  // The line break becomes a space, so "Olá, " takes 5 characters and leaves room for `max - 5`
  // letters.
  await expect.element(field).toHaveValue(`Olá, ${'a'.repeat(max - 5)}`);
  await expect.element(page.getByText(`${max}/${max}`)).toBeVisible();
  await field.fill('Boa noite');
  await userEvent.keyboard('{Enter}');
  await shows('Boa noite');
  await expect.element(field).toHaveValue('');
  await expect.element(field).toHaveFocus();

  live.backend.on('POST', '/lives/:id/chat', () => {
    throw live.backend.refuse(429, 'SLOW', 'Espere um pouco.');
  });
  // Typed without clicking the field first, which works only because sending kept the focus there.
  await userEvent.keyboard('De novo');
  await page.getByRole('button', { name: 'Enviar mensagem' }).click();
  // The refusal reaches the user through the page's `notice`. The text stays, so it can be sent
  // again without retyping.
  await expect.poll(() => notice.mock.lastCall?.[0]).toMatchObject({ message: 'Espere um pouco.' });
  await expect.element(field).toHaveValue('De novo');
  await expect.element(field).toHaveFocus();
});
