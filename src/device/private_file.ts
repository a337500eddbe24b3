/** A file in the site's origin private file system. */
export class PrivateFile {
  constructor(readonly path: string) {}

  /** Undefined if the file doesn't exist. */
  async read(): Promise<File | undefined> {
    return orNothing(async () => {
      const { folder, name } = await this.place();
      return (await folder.getFileHandle(name)).getFile();
    });
  }

  async delete(): Promise<void> {
    await orNothing(async () => {
      const { folder, name } = await this.place();
      await folder.removeEntry(name);
    });
  }

  private async place(): Promise<{ folder: FileSystemDirectoryHandle; name: string }> {
    const names = this.path.split('/');
    const name = names.pop()!;
    let folder = await navigator.storage.getDirectory();
    for (const part of names) folder = await folder.getDirectoryHandle(part);
    return { folder, name };
  }
}

async function orNothing<T>(work: () => Promise<T>): Promise<T | undefined> {
  try {
    return await work();
  } catch (error) {
    if (error instanceof DOMException && error.name === 'NotFoundError') return undefined;
    throw error;
  }
}
