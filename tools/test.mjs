// `npm test`: installs what is missing, builds the app for the e2e tests and runs all tests.
import { findChromium, findOtherBrowsers, installPackages, run } from './prepare.mjs';

installPackages();
const CHROMIUM = findChromium();
const otherBrowsers = findOtherBrowsers();
const built = await run('vite/bin/vite.js', ['build', '--logLevel', 'warn']);
// A busy machine may delay a browser for longer than a test waits, so a failed test gets a second try.
const options = process.argv.slice(2);
if (!options.some((option) => option.startsWith('--retry'))) options.push('--retry=1');
process.exit(built || (await run('vitest/vitest.mjs', ['run', ...options], { CHROMIUM, ...otherBrowsers })));
