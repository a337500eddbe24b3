import { randomUUID } from 'node:crypto';
import type { MediaFile, MediaFiles } from '../http/media_files.ts';
import type { StoredFiles } from '../restart/stored_files.ts';

const prefix = '/media/pictures/';
const fileName = /^[\w-]+\.(png|jpeg|webp)$/;

/** Public pictures that users have uploaded. */
export class Pictures {
  constructor(
    media: MediaFiles,
    private readonly files: StoredFiles,
  ) {
    media.on(`${prefix}:name`, ({ name }) => this.find(name!));
  }

  /** Returns the picture's address. */
  add({ type, body }: MediaFile): string {
    const name = `${randomUUID()}.${type.replace('image/', '')}`;
    this.files.write(name, Buffer.from(body));
    return prefix + name;
  }

  /** Ignores addresses of other pictures. */
  remove(address: string | null | undefined): void {
    if (address?.startsWith(prefix)) this.files.remove(address.slice(prefix.length));
  }

  private find(name: string): MediaFile | undefined {
    const type = fileName.exec(name)?.[1];
    const body = type && this.files.read(name);
    return body ? { type: `image/${type}`, body } : undefined;
  }
}
