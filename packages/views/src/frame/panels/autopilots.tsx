import { useT } from '@quorvel/core/lib/use-t.ts'
import { PageLinks } from './page-links.tsx'
import { PanelBody } from '../../layout/list-column/panel-body.tsx'
import { PanelHeader } from '../../layout/list-column/panel-header.tsx'

// placeholder: the workspace's autopilots, and templates to begin with
export function AutopilotsPanel() {
  const { t } = useT('layout')
  return (
    <>
      <PanelHeader title={t(($) => $.nav.autopilots)} />
      <PanelBody>
        <PageLinks pages={['autopilots']} />
      </PanelBody>
    </>
  )
}
