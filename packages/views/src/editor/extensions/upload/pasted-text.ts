export const PASTED_TEXT_FILENAME = 'pasted-text.txt'

/**
 * For comments, messages and new issues. Long enough for any text that somebody has written, such as a specification, but
 * not for a log. Servers can refuse comments of more than 100,000 characters.
 */
export const PASTE_AS_FILE_THRESHOLD = 50_000

interface PastedText {
  text: string
  putBack?: () => boolean
}

/** A separate map, so that uploads get ordinary File objects. */
const pastedTextSources = new WeakMap<File, PastedText>()

/** Remembers the text from which a file was created. Until the upload has ended, there is no other copy. */
export function markPastedTextFile(file: File, text: string): File {
  pastedTextSources.set(file, { text })
  return file
}

/** Returns the pasted text from which a file was created. Undefined for ordinary files. */
export const pastedTextSource = (file: File): string | undefined => pastedTextSources.get(file)?.text

export function setPutBack(file: File, putBack: (text: string) => boolean): void {
  const pasted = pastedTextSources.get(file)
  if (pasted) pasted.putBack = () => putBack(pasted.text)
}

/**
 * Called after a failed upload. Replaces the file by the pasted text. Returns false if the file wasn't created
 * from a text, or if its position no longer exists.
 */
export const restorePastedText = (file: File): boolean => pastedTextSources.get(file)?.putBack?.() ?? false
