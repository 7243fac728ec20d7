import type { WriterAnswer, WriterPiece } from './writer-messages';

/** Writes new files where pages can't, see `writeInWorker`. Each comes as its path, with a port for the content. */
onmessage = ({ data: path, ports: [port] }: MessageEvent<string[]>) => {
  const opening = NewFile.make(path);

  port.onmessage = async ({ data: piece }: MessageEvent<WriterPiece>) => {
    let answer: WriterAnswer = {};
    try {
      const file = await opening;
      if (piece === 'end') {
        file.end();
      } else if (piece === 'give up') {
        await file.giveUp();
      } else {
        file.add(piece);
      }
    } catch (error) {
      const { name, message } = error as Error;
      answer = { error: { name, message } };
    }
    port.postMessage(answer);
  };
};

class NewFile {
  private size = 0;

  private constructor(
    private readonly folder: FileSystemDirectoryHandle,
    private readonly name: string,
    private readonly content: FileSystemSyncAccessHandle,
  ) {}

  static async make(path: string[]): Promise<NewFile> {
    const name = path.at(-1)!;
    let folder = await navigator.storage.getDirectory();
    for (const parent of path.slice(0, -1)) {
      folder = await folder.getDirectoryHandle(parent, { create: true });
    }
    const file = await folder.getFileHandle(name, { create: true });

    return new NewFile(folder, name, await file.createSyncAccessHandle());
  }

  add(piece: Uint8Array): void {
    const written = this.content.write(piece, { at: this.size });
    this.size += written;
    if (written < piece.length) {
      throw new DOMException('There is no room for the rest', 'QuotaExceededError');
    }
  }

  end(): void {
    this.content.flush();
    this.content.close();
  }

  async giveUp(): Promise<void> {
    this.content.close();
    await this.folder.removeEntry(this.name);
  }
}
