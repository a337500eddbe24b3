import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { backendAddress } from './tools/backend_address.ts';
import { earlyTexts } from './tools/early_texts.ts';
import { packChunks } from './tools/pack_chunks.ts';
import { type FirstModules, preloadChunks } from './tools/preload_chunks.ts';
import { testBrowser } from './tools/test_browser.ts';

const backend = `http://localhost:${process.env.PORT ?? 4420}`;

const firstModules: FirstModules = {
  library: '/react-dom/client.js',
  interface: '/src/start_app.tsx',
  live: '/src/live/page/head_start.ts',
  member: '/src/member_controllers.ts',
  wide: ['/src/shell/sidebar.tsx', '/src/discovery/home_hero.tsx'],
};

const patience = 'tools/test_patience.ts';

export default defineConfig({
  plugins: [react(), backendAddress(), earlyTexts(), packChunks(firstModules), preloadChunks(firstModules)],
  // Icons use our own component instead of Material UI's, so that the first screen doesn't load that library.
  resolve: {
    alias: [{ find: /^@mui\/material\/SvgIcon$/, replacement: `${import.meta.dirname}/src/toolkit/icon.tsx` }],
  },
  build: {
    target: ['chrome123', 'safari18'],
    manifest: true,
    assetsInlineLimit: 0,
    // The largest chunk is the client of a media vendor, which is loaded with the first live that uses it.
    chunkSizeWarningLimit: 2_100,
    modulePreload: { polyfill: false },
  },
  // `@mui/icons-material` has thousands of modules with one icon each. Without prebundling, a newly used icon
  // doesn't reload the page.
  optimizeDeps: {
    exclude: ['@mui/icons-material'],
    include: [
      'react',
      'react-dom',
      'react-dom/client',
      'react/jsx-runtime',
      'react/jsx-dev-runtime',
      '@mui/material',
      '@mui/material/styles',
      '@emotion/cache',
      '@emotion/react',
      '@mui/stylis-plugin-rtl',
      'barcode-detector/ponyfill',
      '@firebase/app',
      '@firebase/auth',
      '@firebase/messaging',
      'livekit-client',
      'agora-rtc-sdk-ng/min',
      'zego-express-engine-webrtc',
    ],
  },
  server: {
    port: Number(process.env.DEV_PORT ?? 4430),
    // Nothing else of the project, because the back-end's saved state and logs may be anywhere in it.
    fs: { allow: ['index.html', 'gallery.html', 'contract', 'src', 'public', 'node_modules'] },
    // `xfwd` forwards the address of the client, because the back-end allows its test hooks only from this machine.
    proxy: {
      '/api': { target: backend, xfwd: true, ws: true },
      '/dev': { target: backend, xfwd: true },
      '/media': { target: backend, xfwd: true },
      '/checkout/': { target: backend, xfwd: true },
      '/agency/': { target: backend, xfwd: true },
      '/portal': { target: backend, xfwd: true },
      '/assets/frames': { target: backend, xfwd: true },
    },
  },
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'app',
          include: ['src/**/*.test.{ts,tsx}'],
          setupFiles: ['src/test_setup.ts', patience],
          testTimeout: 30_000,
          expect: { poll: { timeout: 10_000 } },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 390, height: 844 },
            provider: playwright({
              launchOptions: {
                ...testBrowser,
                args: [...testBrowser.args, '--autoplay-policy=no-user-gesture-required'],
              },
              // The same time zone on every machine.
              contextOptions: { timezoneId: 'UTC' },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        test: {
          name: 'backend',
          include: ['backend/**/*.test.ts', 'tools/**/*.test.ts'],
          setupFiles: [patience],
          expect: { poll: { timeout: 10_000 } },
          environment: 'node',
          // Hashing passwords takes long on a busy machine.
          testTimeout: 30_000,
          hookTimeout: 30_000,
        },
      },
      {
        test: {
          name: 'journeys',
          include: ['e2e/**/*.test.ts'],
          environment: 'node',
          testTimeout: 180_000,
          // One test file at a time, after all other tests, because browsers with video need the whole machine. They
          // share one process, so that the back-end compresses its files only once.
          fileParallelism: false,
          isolate: false,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
