const FOLDER = 'photos';

/** Deletes the files of earlier pages. */
async function recreatePhotoFolder() {
  const disk = await navigator.storage.getDirectory();
  await disk.removeEntry(FOLDER, { recursive: true }).catch(() => {});
  return disk.getDirectoryHandle(FOLDER, { create: true });
}

/**
 * Photos as the page gets them. The `File` has no bytes of its own, but reads them from the disk: once the original is
 * deleted, neither the file nor a copy of it can be read.
 */
export class PhotoFiles {
  private readonly folder = recreatePhotoFolder();

  async createFile(name: string, photo: Blob): Promise<File> {
    const file = await (await this.folder).getFileHandle(name, { create: true });
    const writing = await file.createWritable();
    await writing.write(photo);
    await writing.close();
    return file.getFile();
  }

  /** Ignores files that don't exist any more, as those of earlier pages. */
  async deleteFile(name: string): Promise<void> {
    await (await this.folder).removeEntry(name).catch(() => {});
  }
}
