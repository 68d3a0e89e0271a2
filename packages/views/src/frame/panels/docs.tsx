import { useT } from '@quorvel/core/lib/use-t.ts'
import { PageLinks } from './page-links.tsx'
import { PanelBody } from '../../layout/list-column/panel-body.tsx'
import { PanelHeader } from '../../layout/list-column/panel-header.tsx'

// placeholder: the tree of folders and documents
export function DocsPanel() {
  const { t } = useT('layout')
  return (
    <>
      <PanelHeader title={t(($) => $.nav.docs)} />
      <PanelBody>
        <PageLinks pages={['docs']} />
      </PanelBody>
    </>
  )
}
