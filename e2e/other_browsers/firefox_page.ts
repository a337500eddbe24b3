/*
 * Carries out the steps of a journey in a Firefox that it launches itself. Clicking and typing
 * first wait for their target, so journeys need no waits of their own before them. Going back and
 * forward are scripts sent through run().
 */
import { type Browser, type ElementHandle, launch, type Page } from 'puppeteer-core';
import { vi } from 'vitest';
import { findControl, type JourneyPage, patience } from './journey_page.ts';

/** A page in Firefox. Puppeteer drives the installed one over WebDriver BiDi. */
export class FirefoxPage implements JourneyPage {
  private constructor(
    private readonly browser: Browser,
    private readonly page: Page,
  ) {}

  /**
   * The given preferences come last, so they can also replace the language, which is otherwise
   * English to match the texts in the journeys.
   */
  static async open(executablePath: string, preferences: Record<string, unknown> = {}): Promise<FirefoxPage> {
    const browser = await launch({
      browser: 'firefox',
      executablePath,
      defaultViewport: { width: 390, height: 844 },
      extraPrefsFirefox: { 'intl.accept_languages': 'en', ...preferences },
    });
    return new FirefoxPage(browser, await browser.newPage());
  }

  async close(): Promise<void> {
    await this.browser.close();
  }

  async goto(url: string): Promise<void> {
    await this.page.goto(url);
  }

  async reload(): Promise<void> {
    await this.page.reload();
  }

  async goBack(): Promise<void> {
    // Returns before the page has changed, so the caller has to wait for what should appear.
    await this.run('history.back()');
  }

  async goForward(): Promise<void> {
    await this.run('history.forward()');
  }

  async click(name: string): Promise<void> {
    // Sends the source of findControl into the page and calls it there. JSON.stringify quotes the
    // name, so quotation marks in it can't break the script. While nothing is found, asElement()
    // gives null and the search is repeated.
    const control = await vi.waitUntil(
      async () => (await this.page.evaluateHandle(`(${findControl})(${JSON.stringify(name)})`)).asElement(),
      { timeout: patience, interval: 100 },
    );
    await (control as ElementHandle<Element>).click();
  }

  async type(selector: string, text: string): Promise<void> {
    await (await this.page.waitForSelector(selector, { timeout: patience }))!.type(text);
  }

  /**
   * The script becomes the body of a function, so it gives back a value only with return, and its
   * constants don't clash with those of the next script.
   */
  run<T>(script: string): Promise<T> {
    return this.page.evaluate(`(() => { ${script} })()`) as Promise<T>;
  }

  async screenshot(path: `${string}.png`): Promise<void> {
    await this.page.screenshot({ path });
  }
}
