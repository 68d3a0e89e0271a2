import { useEffect, useState } from 'react'

/** A URL for fetched data, or null. It is revoked on unmount and when the data changes. */
export function useObjectUrl(blob: Blob | undefined): string | null {
  const [made, setMade] = useState<{ blob: Blob; address: string }>()
  useEffect(() => {
    if (!blob) return undefined
    const address = URL.createObjectURL(blob)
    setMade({ blob, address })
    return () => URL.revokeObjectURL(address)
  }, [blob])
  return made && made.blob === blob ? made.address : null
}
