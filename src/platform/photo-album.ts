import { inShell } from "./native";

/** The application's own album among the teacher's photos. */
const ALBUM_NAME = "دورویک معلم";

const load = () => inShell(() => import("@capacitor-community/media"));

/** `file` is an address of the phone's file store. */
export async function saveToAlbum(file: string, kind: "photo" | "video"): Promise<void> {
  const { Media } = await load();
  const albumIdentifier = await getOrCreateAlbumIdentifier();
  const saved = { path: file, albumIdentifier };
  await (kind === "photo" ? Media.savePhoto(saved) : Media.saveVideo(saved));
}

async function getOrCreateAlbumIdentifier(): Promise<string> {
  const { Media } = await load();
  const find = async () =>
    (await Media.getAlbums()).albums.find(({ name }) => name === ALBUM_NAME)?.identifier;
  const known = await find();
  if (known) return known;
  await Media.createAlbum({ name: ALBUM_NAME });
  const created = await find();
  if (!created) throw new Error("The phone has not created the album.");
  return created;
}
