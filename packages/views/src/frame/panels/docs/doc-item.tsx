import type { DocSummary } from '@quorvel/core/api/endpoints/docs.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { FileText } from 'lucide-react'
import { memo, useEffect, useMemo, useRef } from 'react'
import { TreeRow } from '../tree/tree-row.tsx'
import { DocRowMenu, useDocRowMenu } from './doc-row-menu.tsx'
import { docDragMarks } from './doc-tree-drag.tsx'
import { useDocTreeActions } from './tree-actions.ts'

interface DocItemProps {
  doc: DocSummary
  href: string
  /** Whether the document's page is open. */
  active: boolean
}

/** A document's row. Memoised, because each document that is being written changes the tree about once a second. */
export const DocItem = memo(function DocItem({ doc, href, active }: DocItemProps) {
  const { t } = useT('docs')
  const { prefetch } = useDocTreeActions()
  const menu = useDocRowMenu()
  const link = useMemo(() => prefetch(doc.id), [prefetch, doc.id])
  const row = useRef<HTMLLIElement>(null)
  useEffect(() => {
    if (active) row.current?.scrollIntoView({ block: 'nearest' })
  }, [active])
  return (
    <li ref={row}>
      <TreeRow
        {...docDragMarks(doc.id)}
        {...menu.rowProps}
        {...link}
        href={href}
        label={doc.title || t(($) => $.untitled)}
        icon={<FileText />}
        active={active}
        trailing={menu.render(<DocRowMenu target={{ kind: 'doc', item: doc }} />)}
      />
    </li>
  )
})
