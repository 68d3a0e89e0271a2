import { useT } from '@quorvel/core/lib/use-t.ts'
import { PageLinks } from './page-links.tsx'
import { PanelBody } from '../../layout/list-column/panel-body.tsx'
import { PanelHeader } from '../../layout/list-column/panel-header.tsx'

// placeholder: the projects that a guest may see, and the issues that concern them
export function GuestWorkPanel() {
  const { t } = useT('layout')
  return (
    <>
      <PanelHeader title={t(($) => $.spaces.work)} />
      <PanelBody>
        <PageLinks pages={['inbox', 'projects']} />
      </PanelBody>
    </>
  )
}
