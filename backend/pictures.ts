import { randomUUID } from 'node:crypto';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { MediaFile, MediaFiles } from './media_files.ts';

const prefix = '/media/pictures/';
/** Also what keeps a name from leading out of the folder. */
const fileName = /^[\w-]+\.(png|jpeg|webp)$/;

/** Pictures that people sent. They lie in a folder when they shall outlive a restart, else in memory. */
export class Pictures {
  private readonly inMemory = new Map<string, MediaFile>();
  private readonly folder: string | undefined;

  constructor(media: MediaFiles, folder?: string) {
    this.folder = folder;
    media.on(`${prefix}:name`, ({ name }) => this.find(name!));
  }

  /** Gives the address of the picture. */
  add(picture: MediaFile): string {
    const name = `${randomUUID()}.${picture.type.replace('image/', '')}`;
    if (this.folder) {
      mkdirSync(this.folder, { recursive: true });
      writeFileSync(join(this.folder, name), picture.body);
    } else {
      this.inMemory.set(name, picture);
    }
    return prefix + name;
  }

  /** Any other address, or none, is left alone. */
  remove(address: string | null | undefined): void {
    const name = address?.startsWith(prefix) ? address.slice(prefix.length) : '';
    this.inMemory.delete(name);
    if (this.folder && fileName.test(name)) rmSync(join(this.folder, name), { force: true });
  }

  removeAll(): void {
    this.inMemory.clear();
    if (this.folder) rmSync(this.folder, { recursive: true, force: true });
  }

  private find(name: string): MediaFile | undefined {
    const type = fileName.exec(name)?.[1];
    if (!this.folder || !type) return this.inMemory.get(name);
    try {
      return { type: `image/${type}`, body: readFileSync(join(this.folder, name)) };
    } catch {
      return undefined;
    }
  }
}
