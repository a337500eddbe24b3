import type { BrowserContext, BrowserContextOptions } from 'playwright-core';
import { build, type Rolldown } from 'vite';

export interface IPhoneOptions {
  lowPowerMode?: boolean;
}

export const safari: BrowserContextOptions = {
  hasTouch: true,
  isMobile: true,
  userAgent:
    'Mozilla/5.0 (iPhone; CPU iPhone OS 18_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/18.5 Mobile/15E148 Safari/604.1',
};

let script: Promise<string> | undefined;

/** Bundles the modules that run in the page. */
async function bundle(): Promise<string> {
  const entry = `${import.meta.dirname}/page/iphone.ts`;
  const [result] = (await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, minify: false, lib: { entry, formats: ['iife'], name: 'imitation' } },
  })) as Rolldown.RolldownOutput[];
  return result!.output[0].code;
}

/** Makes the pages of a Chromium context behave like Safari on an iPhone. Call it before other scripts are added. */
export async function imitateIPhone(context: BrowserContext, { lowPowerMode = false }: IPhoneOptions): Promise<void> {
  script ??= bundle();
  if (lowPowerMode) await context.addInitScript(() => Object.assign(window, { isInLowPowerMode: true }));
  await context.addInitScript(await script);
}
