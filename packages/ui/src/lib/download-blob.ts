/** Saves generated content as a file. */
export function downloadBlob(blob: Blob, filename: string): void {
  const address = URL.createObjectURL(blob)
  const link = document.createElement('a')
  Object.assign(link, { href: address, download: filename, rel: 'noopener' })
  document.body.append(link)
  link.click()
  link.remove()
  // The URL must stay valid until the download has started.
  setTimeout(() => URL.revokeObjectURL(address), 0)
}
