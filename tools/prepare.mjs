// Installs missing packages. Plain JavaScript without dependencies, because it runs before they are installed.
import { execFileSync, execSync, spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = join(dirname(fileURLToPath(import.meta.url)), '..');
const marker = join(root, 'node_modules', '.installed-for');

export function installPackages() {
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(marker) && readFileSync(marker, 'utf8') === wanted) return;
  console.log('Installing packages…');
  // Adds missing packages instead of reinstalling, because another process may be using the folder.
  const command = existsSync(join(root, 'node_modules')) ? 'install' : 'ci';
  // With `NODE_ENV=production`, npm would leave out what builds the app. On Windows, only a shell can start npm.
  execSync(`npm ${command} --include=dev --no-audit --no-fund`, { cwd: root, stdio: 'inherit' });
  writeFileSync(marker, wanted);
}

const browsers = [
  '/usr/bin/chromium',
  '/usr/bin/chromium-browser',
  '/usr/bin/google-chrome',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
];

/** Installs Debian packages. Returns `false` on other systems and for users other than root. */
function installDebianPackages(...packages) {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) return false;
  console.log(`Installing ${packages.join(', ')}…`);
  const options = { stdio: 'inherit', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
  execFileSync('apt-get', ['update', '-qq'], options);
  execFileSync('apt-get', ['install', '-y', '-qq', ...packages], options);
  return true;
}

/** Returns the path of an installed Chromium. On Debian as root, installs it if it is missing. */
export function findChromium() {
  const found = [process.env.CHROMIUM, ...browsers].find((path) => path && existsSync(path));
  if (found) return found;
  if (installDebianPackages('chromium', 'fonts-noto-color-emoji')) return browsers[0];
  console.error('The tests need Chromium. Install it, or name an installed one: CHROMIUM=/path/to/chromium npm test');
  process.exit(1);
}

const webKitPrograms = ['/usr/bin/WebKitWebDriver', '/usr/bin/Xvfb'];

/** The small browser that Debian packages with WebKit, for each processor in a folder of its own. */
function findMiniBrowser() {
  if (!webKitPrograms.every((path) => existsSync(path))) return undefined;
  const paths = readdirSync('/usr/lib').map((folder) => `/usr/lib/${folder}/webkit2gtk-4.1/MiniBrowser`);
  return paths.find((path) => existsSync(path));
}

/**
 * Returns the paths of Firefox and of a browser with WebKit, the engine of iPhones, for `e2e/other_browsers.test.ts`.
 * The path of a missing browser is empty. On Debian as root, installs them if they are missing. CI must have both.
 */
export function findOtherBrowsers() {
  const firefox = '/usr/bin/firefox-esr';
  const find = () => ({ FIREFOX: existsSync(firefox) ? firefox : '', WEBKIT: findMiniBrowser() ?? '' });
  const isComplete = ({ FIREFOX, WEBKIT }) => FIREFOX !== '' && WEBKIT !== '';
  if (!isComplete(find())) installDebianPackages('firefox-esr', 'webkit2gtk-driver', 'xvfb');
  const found = find();
  if (isComplete(found)) return found;
  if (process.env.CI) throw new Error('CI needs Firefox and WebKit, and they could not be installed.');
  console.warn('Skipping a journey: it needs the Debian packages firefox-esr, webkit2gtk-driver and xvfb.');
  return found;
}

/** Runs a package's script, such as `vite/bin/vite.js`, and shows its output. Resolves with the exit code. */
export function run(script, args, env = {}) {
  const child = spawn(process.execPath, [join(root, 'node_modules', script), ...args], {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, ...env },
  });
  for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => child.kill(signal));
  // Ends the command when the parent process is gone. npm sends SIGTERM only to the shell in between, which doesn't
  // pass it on.
  const parent = process.ppid;
  const orphaned = () => process.env.npm_lifecycle_event && process.ppid !== parent;
  const watch = setInterval(() => orphaned() && child.kill(), 500);
  return new Promise((resolve) => {
    child.once('exit', (code) => {
      clearInterval(watch);
      resolve(code ?? 1);
    });
  });
}
