const FOLDER = 'photos';

/** Forgets what earlier pages were lent. */
async function openFolder() {
  const disk = await navigator.storage.getDirectory();
  await disk.removeEntry(FOLDER, { recursive: true }).catch(() => {});
  return disk.getDirectoryHandle(FOLDER, { create: true });
}

/**
 * The page's `File` of a photo holds no bytes of its own, it reads the shell's: once the original is deleted, neither the
 * file nor any copy of it can be read.
 */
export class LentPhotos {
  private readonly folder = openFolder();

  async lend(name: string, photo: Blob): Promise<File> {
    const file = await (await this.folder).getFileHandle(name, { create: true });
    const writing = await file.createWritable();
    await writing.write(photo);
    await writing.close();
    return file.getFile();
  }

  /** No failure for one that was lent to an earlier page. */
  async withdraw(name: string): Promise<void> {
    await (await this.folder).removeEntry(name).catch(() => {});
  }
}
