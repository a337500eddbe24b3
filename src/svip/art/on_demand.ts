import { Notifier } from '../../toolkit/notifier.ts';

/**
 * A lazily loaded resource for painted art. Loads once per page load, when the art is first shown. Failures are ignored
 * and not retried, because the art works without it.
 */
export class OnDemand<T> extends Notifier {
  value: T | undefined;
  private loading: Promise<void> | undefined;

  constructor(private readonly read: () => Promise<T>) {
    super();
  }

  /** Starts loading and calls `repaint` once when it is done. */
  onChange(repaint: () => void): () => void {
    this.load();
    return this.subscribe(repaint);
  }

  load(): void {
    this.loading ??= this.read().then(
      (value) => {
        this.value = value;
        this.notify();
        this.clearListeners();
      },
      () => {},
    );
  }
}

/** Loads a picture that is part of the app. */
export async function readPicture(address: string, options?: ImageBitmapOptions): Promise<ImageBitmap> {
  const response = await fetch(address);
  // For missing files, a web server may respond with index.html.
  if (!response.ok || !response.headers.get('content-type')?.startsWith('image/'))
    throw new Error(`No picture: ${address}`);
  return createImageBitmap(await response.blob(), options);
}
