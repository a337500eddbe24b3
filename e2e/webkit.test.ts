/*
 * Walks through the app in WebKitGTK against a backend of its own, mainly to test how Back,
 * Forward and reload move between pages. The labels are English here because the browser is
 * started with a neutral locale. One session runs through all steps, so each step relies on the
 * page that the previous one left.
 */
import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startBackend } from './harness.ts';
import { WebKitPage } from './webkit/webkit_page.ts';

const browser = process.env.WEBKIT;

// `WEBKIT` holds the path of the browser's program. Without it the test is skipped.
test.skipIf(!browser)('in WebKit, as on iPhones: sign-in, inbox, a message, wallet, Back and reload', async () => {
  const page = await WebKitPage.open(browser!);
  const server = await startBackend();
  try {
    await page.goto(`${server.address}/perfil`);
    await page.click('Sign in to Orvik');
    await page.type('input[type=email]', 'ana@orvik.test');
    await page.type('input[type=password]', 'orvik1234');
    // The first click opened the form, this one submits it.
    await page.click('Sign in to Orvik');
    await page.waitForPage('/perfil', 'Ana Beatriz');

    await page.click('Messages');
    await page.waitForPage('/mensagens', 'Camila Duarte');
    await page.click('Camila Duarte');
    await page.waitForPage(/^\/conversa\//, 'Camila Duarte');
    await page.type('textarea', 'Written in WebKit');
    await page.click('Send message');
    await page.waitForText('Written in WebKit');
    await page.goBack();
    await page.waitForPage('/mensagens', 'Written in WebKit');

    // An address that is opened directly has its parent pages below it.
    await page.goto(`${server.address}/saques`);
    await page.waitForPage('/saques', 'Convert');
    await page.goBack();
    await page.waitForPage('/carteira', 'Top up');
    await page.reload();
    await page.waitForPage('/carteira', 'Top up');
    await page.goBack();
    await page.waitForPage('/perfil', 'Ana Beatriz');
    await page.goForward();
    await page.waitForPage('/carteira', 'Top up');

    // Back closes a sheet and leaves its page open.
    await page.click('Top up');
    await page.waitForText('Choose a package');
    await page.goBack();
    // The sheet has no path of its own to wait for: the address is `/carteira` before and after,
    // so the missing dialog is what shows that Back worked.
    await expect.poll(() => page.run(`return document.querySelector('[role=dialog]') === null`)).toBe(true);
    await page.waitForPage('/carteira', 'Top up');
  } catch (error) {
    const picture = join(await mkdtemp(join(tmpdir(), 'orvik-failure-')), 'webkit.png');
    // A failed screenshot is ignored, so that the error which ended the journey is the one
    // reported.
    await page.screenshot(picture).catch(() => {});
    console.error(`What WebKit showed last: ${picture}`);
    throw error;
  } finally {
    await page.close();
    await server.close();
  }
});
