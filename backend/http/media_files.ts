import { PathPattern } from './router.ts';

export interface MediaFile {
  type: string;
  body: string | Buffer;
  /** One hour by default. */
  cacheControl?: string;
}

type MediaHandler = (
  params: Record<string, string>,
  url: URL,
) => MediaFile | undefined | Promise<MediaFile | undefined>;

/** Routes for pictures, clips and other files that are generated or read per request. */
export class MediaFiles {
  private readonly handlers: { pattern: PathPattern; handle: MediaHandler }[] = [];

  on(path: string, handle: MediaHandler): void {
    this.handlers.push({ pattern: new PathPattern(path), handle });
  }

  async find(url: URL): Promise<MediaFile | undefined> {
    for (const { pattern, handle } of this.handlers) {
      const params = pattern.match(url.pathname);
      const file = params && (await handle(params, url));
      if (file) return file;
    }
    return undefined;
  }
}
