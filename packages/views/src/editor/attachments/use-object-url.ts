import { useObjectUrl } from '@quorvel/ui/hooks/use-object-url.ts'
import { useEffect, useReducer } from 'react'
import { INLINE_BLOB_GC_MS } from './attachment-queries.ts'

// Shared by all views, so that a file that is shown twice is in memory only once.
const blobUrlCache = new Map<string, string>()
const blobUrlRefCount = new Map<string, number>()
const blobUrlGCTimers = new Map<string, ReturnType<typeof setTimeout>>()

function startUsing(key: string): () => void {
  clearTimeout(blobUrlGCTimers.get(key))
  blobUrlGCTimers.delete(key)
  blobUrlRefCount.set(key, (blobUrlRefCount.get(key) ?? 0) + 1)
  return () => {
    const count = blobUrlRefCount.get(key)! - 1
    if (count > 0) {
      blobUrlRefCount.set(key, count)
      return
    }
    blobUrlRefCount.delete(key)
    const release = () => {
      blobUrlGCTimers.delete(key)
      const address = blobUrlCache.get(key)
      blobUrlCache.delete(key)
      if (address) URL.revokeObjectURL(address)
    }
    blobUrlGCTimers.set(key, setTimeout(release, INLINE_BLOB_GC_MS))
  }
}

/** Returns an object URL for the data, or "". It is revoked some minutes after the last view of the file has unmounted. */
export function useObjectURL(key: string | undefined, blob: Blob | undefined, isAuthenticated: boolean): string {
  const [, showAddress] = useReducer((count: number) => count + 1, 0)
  useEffect(() => (key && isAuthenticated ? startUsing(key) : undefined), [key, isAuthenticated])
  useEffect(() => {
    if (!key || !blob || !isAuthenticated) return
    if (!blobUrlCache.has(key)) blobUrlCache.set(key, URL.createObjectURL(blob))
    showAddress()
  }, [key, blob, isAuthenticated])
  return (key && isAuthenticated && blobUrlCache.get(key)) || ''
}

/** Returns an object URL for a PDF that only one view uses, or "". */
export const usePDFObjectURL = (blob: Blob | undefined): string => useObjectUrl(blob) ?? ''
