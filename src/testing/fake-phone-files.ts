import type { FilesystemPlugin } from "@capacitor/filesystem";

type Used =
  "writeFile" | "readFile" | "appendFile" | "copy" | "deleteFile" | "mkdir" | "rmdir" | "getUri" | "stat";

/** The phone's file store in memory. `files` holds the bytes under names such as "documents/Dorvik/list.csv". */
export function createFileStore(files: Map<string, Uint8Array<ArrayBuffer>>): Pick<FilesystemPlugin, Used> {
  const nameOf = (path: string, directory = "data") => `${directory.toLowerCase()}/${path}`;
  const addressOf = (name: string) => `file:///phone/${name}`;
  const read = (name: string) => {
    const bytes = files.get(name);
    if (!bytes) throw new Error(`There is no file ${name}.`);
    return bytes;
  };

  const madeFolders = new Set<string>();
  const hasFolder = (name: string) =>
    madeFolders.has(name) || [...files.keys()].some((file) => file.startsWith(`${name}/`));

  return {
    async writeFile({ path, directory, data, encoding }) {
      const name = nameOf(path, directory);
      files.set(name, toBytes(data, encoding));
      return { uri: addressOf(name) };
    },
    async appendFile({ path, directory, data, encoding }) {
      const name = nameOf(path, directory);
      const [start, end] = [read(name), toBytes(data, encoding)];
      const whole = new Uint8Array(start.length + end.length);
      whole.set(start);
      whole.set(end, start.length);
      files.set(name, whole);
    },
    async readFile({ path, directory, offset = 0, length = Number.POSITIVE_INFINITY }) {
      const bytes = read(nameOf(path, directory)).subarray(offset, offset + length);
      return { data: btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join("")) };
    },
    async copy({ from, to, directory, toDirectory = directory }) {
      const target = nameOf(to, toDirectory);
      const folder = target.slice(0, target.lastIndexOf("/"));
      if (folder.includes("/") && !hasFolder(folder)) throw new Error("Missing parent directory.");
      files.set(target, read(nameOf(from, directory)));
      return { uri: addressOf(target) };
    },
    async stat({ path, directory }) {
      const name = nameOf(path, directory);
      return { name: path, type: "file", size: read(name).length, mtime: 0, uri: addressOf(name) };
    },
    async deleteFile({ path, directory }) {
      read(nameOf(path, directory));
      files.delete(nameOf(path, directory));
    },
    async mkdir({ path, directory }) {
      const name = nameOf(path, directory);
      if (hasFolder(name)) throw new Error("Directory already exists.");
      madeFolders.add(name);
    },
    async rmdir({ path, directory }) {
      const inside = [...files.keys()].filter((name) => name.startsWith(`${nameOf(path, directory)}/`));
      if (inside.length === 0) throw new Error(`There is no folder ${path}.`);
      for (const name of inside) files.delete(name);
    },
    async getUri({ path, directory }) {
      return { uri: addressOf(nameOf(path, directory)) };
    },
  };
}

/** With an encoding the data is text, without one it is base64: as on a phone, wrong base64 fails. */
function toBytes(data: string | Blob, encoding?: string): Uint8Array<ArrayBuffer> {
  if (typeof data !== "string") throw new Error("Only texts cross the bridge to the phone.");
  if (encoding) return new TextEncoder().encode(data);

  const characters = atob(data);
  const bytes = new Uint8Array(characters.length);
  // Millions of them come with a film.
  for (let index = 0; index < bytes.length; index++) bytes[index] = characters.charCodeAt(index);
  return bytes;
}
