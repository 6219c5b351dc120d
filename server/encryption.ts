import { createCipheriv, createDecipheriv, createHmac, randomBytes } from "node:crypto";
import { closeSync, existsSync, fsyncSync, openSync, readFileSync, renameSync, writeSync } from "node:fs";
import { join } from "node:path";
import { z } from "zod";
import type { Database } from "./database/database";
import { StartError } from "./errors";

/** For what must be worthless to whoever gets hold of a copy of the database. */
export interface Encryption {
  encrypt(text: string): string;
  /** Throws when the text was encrypted with another key, or changed since. */
  decrypt(secret: string): string;
  /** Equal for equal texts, and no way back. Without the key, ten digits would soon be found by trying. */
  trace(text: string): string;
}

interface Place {
  dataDir: string;
  databaseUrl?: string;
  /** 64 hexadecimal digits. */
  dataKey?: string;
}

const CIPHER = "aes-256-gcm";
const IV_BYTES = 12;
const TAG_BYTES = 16;
const KNOWN_TEXT = "written with this key";

export const isDataKey = (text: string) => /^[0-9a-f]{64}$/i.test(text);
export const keyFileOf = (dataDir: string) => join(dataDir, "data-key");

/** Takes the key of the settings, or the one in the data folder, where the first start leaves it. Any other than before is refused. */
export async function openEncryption(
  database: Database,
  { dataDir, databaseUrl, dataKey }: Place,
): Promise<Encryption> {
  if (databaseUrl && !dataKey)
    throw new StartError(
      "With DATABASE_URL, DATA_KEY is required: 64 hexadecimal digits, as `openssl rand -hex 32` makes them.",
    );
  // Two programs started together must not each make a key: the second waits for the first one's transaction.
  return database.transaction(async (queries) => {
    const [check] = await queries.select(
      z.object({ secret: z.string() }),
      "SELECT secret FROM encryption_check",
    );
    const encryption = encryptionWith(dataKey ?? readKey(keyFileOf(dataDir), !check));
    if (!check)
      await queries.run("INSERT INTO encryption_check (secret) VALUES (?)", [encryption.encrypt(KNOWN_TEXT)]);
    else if (!canDecrypt(encryption, check.secret))
      throw new StartError(
        `${dataKey ? "DATA_KEY" : keyFileOf(dataDir)} is not the key that this server's data were encrypted with.`,
      );
    return encryption;
  });
}

function readKey(file: string, isFirstStart: boolean): string {
  if (!existsSync(file)) {
    if (!isFirstStart)
      throw new StartError(
        `${file} is missing, and DATA_KEY isn't set. One of them must hold the key of what is encrypted in the database.`,
      );
    // Whole and on the disk before anything is encrypted with it.
    const draft = openSync(`${file}.new`, "w", 0o600);
    writeSync(draft, `${randomBytes(32).toString("hex")}\n`);
    fsyncSync(draft);
    closeSync(draft);
    renameSync(`${file}.new`, file);
  }
  const key = readText(file).trim();
  if (!isDataKey(key)) throw new StartError(`${file} holds no key of 64 hexadecimal digits.`);
  return key;
}

function readText(file: string): string {
  try {
    return readFileSync(file, "utf8");
  } catch (error) {
    throw new StartError(`${file} can't be read: ${error instanceof Error ? error.message : error}`);
  }
}

function encryptionWith(dataKey: string): Encryption {
  const key = Buffer.from(dataKey, "hex");
  const traceKey = createHmac("sha256", key).update("traces").digest();
  return {
    encrypt(text) {
      const iv = randomBytes(IV_BYTES);
      const cipher = createCipheriv(CIPHER, key, iv);
      const parts = [iv, cipher.update(text, "utf8"), cipher.final()];
      return Buffer.concat([...parts, cipher.getAuthTag()]).toString("base64");
    },
    decrypt(secret) {
      const bytes = Buffer.from(secret, "base64");
      const decipher = createDecipheriv(CIPHER, key, bytes.subarray(0, IV_BYTES), {
        authTagLength: TAG_BYTES,
      });
      decipher.setAuthTag(bytes.subarray(-TAG_BYTES));
      const text = decipher.update(bytes.subarray(IV_BYTES, -TAG_BYTES));
      return Buffer.concat([text, decipher.final()]).toString("utf8");
    },
    trace: (text) => createHmac("sha256", traceKey).update(text).digest("base64url"),
  };
}

function canDecrypt(encryption: Encryption, secret: string): boolean {
  try {
    return encryption.decrypt(secret) === KNOWN_TEXT;
  } catch {
    return false;
  }
}
