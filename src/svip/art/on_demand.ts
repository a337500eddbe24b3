import { Notifier } from '../../toolkit/notifier.ts';

/**
 * What drawn art needs and what is too heavy to be there from the start: loaded once in the life of the page, when it is
 * first shown. If it never comes, nobody hears of it: art does without.
 */
export class OnDemand<T> extends Notifier {
  value: T | undefined;
  private loading: Promise<void> | undefined;

  constructor(private readonly read: () => Promise<T>) {
    super();
  }

  /** Starts the loading, and calls back once when it's there. */
  onChange(repaint: () => void): () => void {
    this.load();
    return this.addListener(repaint);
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

/** A picture packed with the app. */
export async function readPicture(address: string, options?: ImageBitmapOptions): Promise<ImageBitmap> {
  const answer = await fetch(address);
  // A server of single pages answers with one of them where there is no such file.
  if (!answer.ok || !answer.headers.get('content-type')?.startsWith('image/'))
    throw new Error(`No picture: ${address}`);
  return createImageBitmap(await answer.blob(), options);
}
