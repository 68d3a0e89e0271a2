import { useT } from '@quorvel/core/lib/use-t.ts'
import { PageLinks } from './page-links.tsx'
import { PanelBody } from './panel-body.tsx'
import { PanelHeader } from '../../layout/list-column/panel-header.tsx'

// placeholder: the list of chats
export function ChatPeek() {
  const { t } = useT('layout')
  return (
    <>
      <PanelHeader title={t(($) => $.nav.chat)} />
      <PanelBody>
        <PageLinks pages={['chat']} />
      </PanelBody>
    </>
  )
}
