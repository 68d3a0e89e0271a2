export interface ZipFile {
  /** Segments are separated by "/". */
  path: string
  data: Uint8Array
}

/** Sizes of the fixed parts. Names, extra fields and data follow them. */
export const LOCAL_FILE_HEADER = { signature: 0x04034b50, size: 30 }
export const CENTRAL_FILE_HEADER = { signature: 0x02014b50, size: 46 }
export const END_OF_CENTRAL_DIRECTORY = { signature: 0x06054b50, size: 22 }

export const viewOf = (bytes: Uint8Array): DataView => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
