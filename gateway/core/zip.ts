/**
 * Builds a ZIP archive in memory. For each file a local header, its name and its bytes go to
 * `stored`, while a matching entry goes to `directory`; the archive is the first list, then the
 * second, then an end record that tells where the directory lies. Numbers are written with the
 * lowest byte first, by `u16` and `u32`.
 */
const utf8 = new TextEncoder();

/** An archive of texts and other files by path, stored without compression. */
export function zipOf(files: Readonly<Record<string, string | Uint8Array<ArrayBuffer>>>): Blob {
  const stored: Uint8Array<ArrayBuffer>[] = [];
  const directory: Uint8Array<ArrayBuffer>[] = [];
  const sizeOf = (parts: readonly Uint8Array[]) =>
    parts.reduce((sum, { length }) => sum + length, 0);

  for (const [path, file] of Object.entries(files)) {
    const name = utf8.encode(path);
    const content = typeof file === 'string' ? utf8.encode(file) : file;
    const { length } = content;
    // Version, names in UTF-8, no compression, 1 January 1980, check sum, sizes.
    const entry = [...u16(20, 0x0800, 0, 0, 0x21), ...u32(crc32(content), length, length)];
    const header = [...entry, ...u16(name.length, 0)];
    // Taken before the push, because the directory entry must point at the start of this file's
    // local header.
    const place = sizeOf(stored);
    stored.push(Uint8Array.from([...u32(0x04034b50), ...header]), name, content);
    const rest = [...u16(0, 0, 0), ...u32(0, place)];
    directory.push(Uint8Array.from([...u32(0x02014b50), ...u16(20), ...header, ...rest]), name);
  }
  // Two pieces were pushed for each file, the entry and its name.
  const count = directory.length / 2;
  const place = [...u32(sizeOf(directory), sizeOf(stored)), ...u16(0)];
  const end = Uint8Array.from([...u32(0x06054b50), ...u16(0, 0, count, count), ...place]);
  return new Blob([...stored, ...directory, end]);
}

const u16 = (...values: number[]) => values.flatMap((value) => [value & 0xff, value >>> 8]);
const u32 = (...values: number[]) => values.flatMap((value) => u16(value & 0xffff, value >>> 16));

/** What each value of a byte does to a check sum */
const crcOfByte = Int32Array.from({ length: 256 }, (_, byte) => {
  let crc = byte;
  for (let bit = 0; bit < 8; bit += 1) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0);
  return crc;
});

/**
 * Starts with all bits set and flips them at the end; `>>> 0` makes the result unsigned. No bytes
 * at all give 0.
 */
export function crc32(bytes: Uint8Array): number {
  let crc = -1;
  for (const byte of bytes) crc = (crc >>> 8) ^ (crcOfByte[(crc ^ byte) & 0xff] ?? 0);
  return ~crc >>> 0;
}
