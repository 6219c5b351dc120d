interface NamedFile {
  /** With its extension. */
  name: string;
  /** For example "text/csv". */
  mime: string;
}

/** Written as UTF-8 exactly as given: whoever wants a byte-order mark puts it first. */
export interface TextOutputFile extends NamedFile {
  body: string;
}

export interface BinaryOutputFile extends NamedFile {
  base64: string;
}

/** A finished file that leaves the system. */
export type OutputFile = TextOutputFile | BinaryOutputFile;

export function textFile(file: TextOutputFile): TextOutputFile {
  return file;
}

export function binaryFile(file: BinaryOutputFile): BinaryOutputFile {
  return file;
}
