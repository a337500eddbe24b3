import type { BarcodeDetector as Detector } from 'barcode-detector/ponyfill';

export type QrDetector = Pick<Detector, 'detect'>;

const options = { formats: ['qr_code' as const] };

/** The browser's own QR detector if it has one, or else a WebAssembly one that is served with the app. */
export async function loadQrDetector(): Promise<QrDetector> {
  const { BarcodeDetector: Native } = globalThis as { BarcodeDetector?: typeof Detector };
  const formats = await Native?.getSupportedFormats().catch((): string[] => []);
  if (Native && formats?.includes('qr_code')) return new Native(options);
  const [{ BarcodeDetector, prepareZXingModule }, { default: address }] = await Promise.all([
    import('barcode-detector/ponyfill'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ]);
  // By default, the library downloads this file from a public CDN.
  await prepareZXingModule({ overrides: { locateFile: () => address }, fireImmediately: true });
  return new BarcodeDetector(options);
}
