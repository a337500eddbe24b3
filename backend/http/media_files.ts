import { PathPattern } from './router.ts';

export interface MediaFile {
  type: string;
  body: string | Buffer;
  /** An hour for everybody when absent. */
  cacheControl?: string;
}

type MediaHandler = (
  params: Record<string, string>,
  url: URL,
) => MediaFile | undefined | Promise<MediaFile | undefined>;

/** Pictures and clips below `/media`, made when they are asked for. */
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
