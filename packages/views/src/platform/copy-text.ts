// placeholder: the clipboard, with everything that can be copied besides plain text
/** Answers whether it worked; a page without focus, for one, may not write. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    return false
  }
}
