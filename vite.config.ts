import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';

const backend = `http://localhost:${process.env.PORT ?? 4420}`;

export default defineConfig({
  plugins: [react()],
  build: { target: 'chrome123', manifest: true, assetsInlineLimit: 0, chunkSizeWarningLimit: 900 },
  // Thousands of single-icon modules: served as they are, so that a newly used icon never reloads the page.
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
      // What every single icon imports.
      '@mui/material/SvgIcon',
      'firebase/app',
      'firebase/auth',
      'firebase/messaging',
    ],
  },
  server: {
    port: Number(process.env.DEV_PORT ?? 4430),
    proxy: {
      '/api': { target: backend, ws: true },
      '/dev': backend,
      '/media': backend,
    },
  },
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'app',
          include: ['src/**/*.test.{ts,tsx}'],
          setupFiles: ['src/test_setup.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            viewport: { width: 390, height: 844 },
            provider: playwright({
              launchOptions: {
                executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
                args: [
                  '--use-fake-ui-for-media-stream',
                  '--use-fake-device-for-media-stream',
                  '--autoplay-policy=no-user-gesture-required',
                  '--disable-quic',
                  '--disable-background-networking',
                  '--disable-component-update',
                  '--disable-sync',
                ],
              },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      { test: { name: 'backend', include: ['backend/**/*.test.ts', 'tools/**/*.test.ts'], environment: 'node' } },
      {
        test: {
          name: 'journeys',
          include: ['e2e/**/*.test.ts'],
          environment: 'node',
          testTimeout: 90_000,
          hookTimeout: 90_000,
          fileParallelism: false,
        },
      },
    ],
  },
});
