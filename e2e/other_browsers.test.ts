/*
 * Takes the app through one long walk in WebKit and in Firefox, and through a short one in Firefox
 * with blocked cookies. Both browsers are used through JourneyPage, so the walk is written once
 * and doesn't depend on the library that drives them. visit() gives every walk its own backend,
 * hands over the page and the address, and closes both at the end.
 */
import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { startBackend } from './harness.ts';
import { FirefoxPage } from './other_browsers/firefox_page.ts';
import { type JourneyPage, patience, waitForPage } from './other_browsers/journey_page.ts';
import { WebKitPage } from './other_browsers/webkit_page.ts';

/**
 * Paths of the installed browsers. Tests whose variable is unset or empty are skipped, not failed.
 */
const { FIREFOX, WEBKIT } = process.env;

const browsers: Array<[name: string, path: string | undefined, open: (path: string) => Promise<JourneyPage>]> = [
  ['WebKit, the engine of iPhones', WEBKIT, WebKitPage.open],
  ['Firefox', FIREFOX, FirefoxPage.open],
];

for (const [name, path, open] of browsers) {
  test.skipIf(!path)(`sign-in, messages, wallet, Back, reload and a live in ${name}`, async () => {
    await visit(await open(path!), walk);
  });
}

test.skipIf(!FIREFOX)(
  'in Firefox with blocked cookies, guests can look around, and sign-in says what fails',
  async () => {
    const blockAll = { 'network.cookie.cookieBehavior': 2 };
    await visit(await FirefoxPage.open(FIREFOX!, blockAll), async (page, address) => {
      await page.goto(address);
      await waitForPage(page, '/', 'Camila Duarte');
      await page.goto(`${address}/perfil`);
      await page.click('Sign in to Orvik');
      await signIn(page);
      // The path stays the same, so the message itself has to show that the sign-in failed.
      await waitForPage(page, '/perfil', 'Your session could not be stored securely on this device.');
    });
  },
);

/**
 * Takes over the page and closes it, whether the walk succeeds or not. The picture must be taken
 * in the catch block, because the page is gone after the finally block. If taking it fails, that
 * is ignored, so the error of the walk is still the one reported.
 */
async function visit(page: JourneyPage, walk: (page: JourneyPage, address: string) => Promise<void>): Promise<void> {
  const server = await startBackend();
  try {
    await walk(page, server.address);
  } catch (error) {
    const picture = join(await mkdtemp(join(tmpdir(), 'orvik-failure-')), 'page.png');
    await page.screenshot(picture).catch(() => {});
    console.error(`What the browser showed last: ${picture}`);
    throw error;
  } finally {
    await page.close();
    await server.close();
  }
}

/**
 * Expects the form to be open. The button that opens it has the same name as the one that sends
 * it, so callers click that name once before this function does it again.
 */
async function signIn(page: JourneyPage): Promise<void> {
  await page.type('input[type=email]', 'ana@orvik.test');
  await page.type('input[type=password]', 'orvik1234');
  await page.click('Sign in to Orvik');
}

async function walk(page: JourneyPage, address: string): Promise<void> {
  const shows = (path: string | RegExp, text: string) => waitForPage(page, path, text);
  await page.goto(`${address}/perfil`);
  await page.click('Sign in to Orvik');
  await signIn(page);
  await shows('/perfil', 'Ana Beatriz');

  await page.click('Messages');
  await shows('/mensagens', 'Camila Duarte');
  await page.click('Camila Duarte');
  await shows(/^\/conversa\//, 'Camila Duarte');
  await page.type('textarea', 'Written in a journey');
  await page.click('Send message');
  await shows(/^\/conversa\//, 'Written in a journey');
  await page.goBack();
  // The list of conversations must show the new message after going back, without a reload.
  await shows('/mensagens', 'Written in a journey');

  // Older messages are added above the one that the user reads, which stays in its place.
  await page.click('Isabela Rocha');
  await shows(/^\/conversa\//, 'Isabela Rocha');
  // The conversation scrolls to its end once it is laid out.
  await sleep(500);
  // Scrolls near the top, where older messages are expected to load, and remembers the first
  // message that starts more than 200 pixels down. The two functions are put on window because the
  // constants are gone when this script ends, and later calls need them. Loading counts as done
  // once the list is over 1000 pixels taller. If the message moves from 250 to 262, the distance
  // is 12, well within the limit.
  await page.run(`const list = document.querySelector('[role=log]').parentElement;
    list.scrollTop = 300;
    const message = [...list.querySelectorAll('[data-message]')].find((each) => each.getBoundingClientRect().top > 200);
    const [length, { top }] = [list.scrollHeight, message.getBoundingClientRect()];
    window.isLoaded = () => list.scrollHeight > length + 1000;
    window.distance = () => Math.abs(message.getBoundingClientRect().top - top);`);
  await expect.poll(() => page.run('return window.isLoaded()'), { timeout: patience }).toBe(true);
  // Blocks of messages that are drawn for the first time correct their estimated height by a few pixels.
  expect(await page.run('return window.distance()')).toBeLessThan(100);

  // An address that is opened directly has its parent pages below it.
  await page.goto(`${address}/saques`);
  await shows('/saques', 'Convert');
  await page.goBack();
  await shows('/carteira', 'Top up');
  // The reload must keep the history: Back still has to lead to /perfil afterwards, and Forward to
  // the wallet again.
  await page.reload();
  await shows('/carteira', 'Top up');
  await page.goBack();
  await shows('/perfil', 'Ana Beatriz');
  await page.goForward();
  await shows('/carteira', 'Top up');

  // Back closes a sheet and leaves its page open.
  await page.click('Top up');
  await shows('/carteira', 'Choose a package');
  await page.goBack();
  // Polled, because going back doesn't wait until the sheet has left the page.
  await expect.poll(() => page.run(`return document.querySelector('[role=dialog]') === null`)).toBe(true);
  await shows('/carteira', 'Top up');

  // The page of a live appears even without WebRTC, which the WebKit of Debian lacks.
  const { lives } = (await (await fetch(`${address}/api/v1/lives`)).json()) as { lives: Array<{ id: string }> };
  // Needs at least one live on the new backend, as the first one in the list is opened.
  await page.goto(`${address}/live/${lives[0]!.id}`);
  await shows(/^\/live\//, 'Explore');
}
