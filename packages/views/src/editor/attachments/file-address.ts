import { api } from '@quorvel/core/api/client.ts'
import { messageOf } from '@quorvel/core/lib/message-of.ts'
import { resolvePublicFileUrl } from '@quorvel/core/workspace/public-file-url.ts'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { toast } from 'sonner'
import { openExternal } from '../../platform/open-external.ts'
import { useAttachmentRecords } from './attachment-records.tsx'

const stableAddress = /(?:^|\/)api\/attachments\/([^/?#]+)\/download/

/** The file of this server that an address in a text stands for. */
const attachmentIdOf = (address: string): string => stableAddress.exec(address)?.[1] ?? ''

export interface ImageAddress {
  /** Nothing while it is asked for. */
  src: string | undefined
  failed: boolean
  onError: () => void
}

/**
 * Where the page can load a picture from. It can't sign in there, so it needs an address that the server has signed; the one that came
 * with the text may have ended.
 */
export function useImageAddress(address: string): ImageAddress {
  const id = attachmentIdOf(address)
  const signed = useAttachmentRecords().find((file) => file.id === id)?.download_url
  const [failures, setFailures] = useState({ address, count: 0 })
  const count = failures.address === address ? failures.count : 0
  const asks = id !== '' && (!signed || count > 0)
  const { data, isError } = useQuery({
    queryKey: ['attachments', 'address', id],
    queryFn: async () => (await api.getAttachment(id)).download_url ?? '',
    enabled: asks,
    staleTime: 60_000,
  })
  const src = asks ? data : signed || (resolvePublicFileUrl(address) ?? '')
  return {
    src: src || undefined,
    failed: src === '' || isError || count > (asks && signed ? 1 : 0),
    onError: () => setFailures({ address, count: count + 1 }),
  }
}

/** Has the system's browser save a file. */
export async function downloadFile(address: string): Promise<void> {
  const id = attachmentIdOf(address)
  try {
    const file = id ? await api.getAttachmentForDownload(id) : undefined
    openExternal(file?.attachment_download_url || file?.download_url || (resolvePublicFileUrl(address) ?? address))
  } catch (error) {
    toast.error(messageOf(error))
  }
}
