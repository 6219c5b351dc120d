import { inShell } from "./native";

/** A place in the phone shell's file store. What lies under "documents" is the teacher's own and outlives the application. */
export interface PhonePath {
  folder: "data" | "cache" | "documents";
  path: string;
}

const load = () => inShell(() => import("@capacitor/filesystem"));

function place({ Directory }: Awaited<ReturnType<typeof load>>, { folder, path }: PhonePath) {
  const directories = { data: Directory.Data, cache: Directory.Cache, documents: Directory.Documents };
  return { path, directory: directories[folder] };
}

// A long text is too much for one message to the shell.
const CHARACTERS = 1_000_000;
const BYTES = 1_500_000;

function piecesOf(text: string): string[] {
  const pieces: string[] = [];
  for (let start = 0; start < text.length; ) {
    let end = start + CHARACTERS;
    // The two halves of an emoji mean nothing alone.
    if (/[\ud800-\udbff]/.test(text.charAt(end - 1))) end--;
    pieces.push(text.slice(start, end));
    start = end;
  }
  return pieces;
}

/** The phone shell's file store. Every operation fails in a browser, and where the phone refuses it. */
export const phoneFiles = {
  /** Replaces a file of that name and makes the folders that are missing. */
  async write(at: PhonePath, content: { text: string } | { base64: string }): Promise<void> {
    const store = await load();
    const file = place(store, at);
    if ("base64" in content) {
      await store.Filesystem.writeFile({ ...file, data: content.base64, recursive: true });
      return;
    }
    const { UTF8: encoding } = store.Encoding;
    const [first = "", ...rest] = piecesOf(content.text);
    await store.Filesystem.writeFile({ ...file, data: first, encoding, recursive: true });
    try {
      for (const data of rest) await store.Filesystem.appendFile({ ...file, data, encoding });
    } catch (error) {
      // Half a text must not be taken for the whole one.
      await store.Filesystem.deleteFile(file).catch(() => undefined);
      throw error;
    }
  },

  /** The text of a file in UTF-8, a byte-order mark included. */
  async read(at: PhonePath): Promise<string> {
    const store = await load();
    const decoder = new TextDecoder("utf-8", { ignoreBOM: true });
    let text = "";
    for (let offset = 0; ; offset += BYTES) {
      const { data } = await store.Filesystem.readFile({ ...place(store, at), offset, length: BYTES });
      const bytes = Uint8Array.from(atob(String(data)), (character) => character.charCodeAt(0));
      const isLast = bytes.length < BYTES;
      text += decoder.decode(bytes, { stream: !isLast });
      if (isLast) return text;
    }
  },

  async append(at: PhonePath, base64: string): Promise<void> {
    const store = await load();
    await store.Filesystem.appendFile({ ...place(store, at), data: base64 });
  },

  /** Makes the folders that are missing. */
  async copy(from: PhonePath, to: PhonePath): Promise<void> {
    const store = await load();
    const [source, target] = [place(store, from), place(store, to)];
    const folder = target.path.slice(0, Math.max(0, target.path.lastIndexOf("/")));
    // The phone copies only into a folder that is there, and refuses to make one a second time.
    if (folder) {
      await store.Filesystem.mkdir({ ...target, path: folder, recursive: true }).catch(() => undefined);
    }
    await store.Filesystem.copy({
      from: source.path,
      directory: source.directory,
      to: target.path,
      toDirectory: target.directory,
    });
  },

  async exists(at: PhonePath): Promise<boolean> {
    const store = await load();
    return store.Filesystem.stat(place(store, at)).then(
      () => true,
      () => false,
    );
  },

  async remove(at: PhonePath): Promise<void> {
    const store = await load();
    await store.Filesystem.deleteFile(place(store, at));
  },

  /** Removes the folder with everything in it. */
  async removeFolder(at: PhonePath): Promise<void> {
    const store = await load();
    await store.Filesystem.rmdir({ ...place(store, at), recursive: true });
  },

  /** The address that the share sheet and other plugins take. */
  async address(at: PhonePath): Promise<string> {
    const store = await load();
    const { uri } = await store.Filesystem.getUri(place(store, at));
    return uri;
  },

  /** The address under which the page itself can show or play the file. */
  async webAddress(at: PhonePath): Promise<string> {
    const address = await phoneFiles.address(at);
    return window.Capacitor?.convertFileSrc?.(address) ?? address;
  },
};
