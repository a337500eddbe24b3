import type { BarcodeDetector as Detector } from 'barcode-detector/ponyfill';

export type QrDetector = Pick<Detector, 'detect'>;

const options = { formats: ['qr_code' as const] };

/** The browser's own detector where it knows QR codes; otherwise one in WebAssembly, served with the app. */
export async function loadQrDetector(): Promise<QrDetector> {
  const { BarcodeDetector: Native } = globalThis as { BarcodeDetector?: typeof Detector };
  const formats = await Native?.getSupportedFormats().catch((): string[] => []);
  if (Native && formats?.includes('qr_code')) return new Native(options);
  const [{ BarcodeDetector, prepareZXingModule }, { default: address }] = await Promise.all([
    import('barcode-detector/ponyfill'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ]);
  // Left to itself it would fetch the file from a public server.
  await prepareZXingModule({ overrides: { locateFile: () => address }, fireImmediately: true });
  return new BarcodeDetector(options);
}
