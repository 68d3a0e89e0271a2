/*
 * Shows a small icon button for a web address; the address is normalized at the click, not while
 * rendering, and then handed over to be opened externally.
 */
import { normalizeUrl } from '@quorvel/core/lib/normalize-url.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { ExternalLink } from 'lucide-react'
import { openExternal } from '../platform/open-external.ts'

export function OpenLinkButton({ address }: { address: string }) {
  const { t } = useT('issues')
  return (
    <IconButton
      size="icon-xs"
      label={t(($) => $.pickers.custom_property.open_link)}
      onClick={() => openExternal(normalizeUrl(address))}
    >
      <ExternalLink />
    </IconButton>
  )
}
