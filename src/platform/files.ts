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

/** The phone shell's file store. Every operation fails in a browser, and where the phone refuses it. */
export const phoneFiles = {
  /** Replaces a file of that name and makes the folders that are missing. */
  async write(at: PhonePath, content: { text: string } | { base64: string }): Promise<void> {
    const store = await load();
    const data =
      "text" in content ? { data: content.text, encoding: store.Encoding.UTF8 } : { data: content.base64 };
    await store.Filesystem.writeFile({ ...place(store, at), ...data, recursive: true });
  },

  async append(at: PhonePath, base64: string): Promise<void> {
    const store = await load();
    await store.Filesystem.appendFile({ ...place(store, at), data: base64 });
  },

  async copy(from: PhonePath, to: PhonePath): Promise<void> {
    const store = await load();
    const [source, target] = [place(store, from), place(store, to)];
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
