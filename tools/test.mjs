// `npm test`: installs what is missing, builds the app for the e2e tests and runs all tests.
import { findChromium, findOtherBrowsers, installPackages, run } from './prepare.mjs';

installPackages();
const CHROMIUM = findChromium();
const otherBrowsers = findOtherBrowsers();
const built = await run('vite', ['build', '--logLevel', 'warn']);
process.exit(built || (await run('vitest', ['run', ...process.argv.slice(2)], { CHROMIUM, ...otherBrowsers })));
