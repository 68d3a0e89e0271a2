import { useT } from '@quorvel/core/lib/use-t.ts'
import { PageLinks } from './page-links.tsx'
import { PanelBody } from '../../layout/list-column/panel-body.tsx'
import { PanelHeader } from '../../layout/list-column/panel-header.tsx'

// placeholder: who works on what, agents, squads and members, and what needs attention
export function TeamPanel() {
  const { t } = useT('layout')
  return (
    <>
      <PanelHeader title={t(($) => $.spaces.team)} />
      <PanelBody>
        <PageLinks pages={['agents', 'squads', 'usage', 'runtimes', 'skills', 'apps']} />
      </PanelBody>
    </>
  )
}
