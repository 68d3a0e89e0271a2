import { useEffect, useState } from 'react'

/** An address for bytes that the page has fetched, or null. It is released with the component, or when other bytes come. */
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
