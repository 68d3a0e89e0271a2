import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Children, cloneElement, isValidElement, use, useMemo, type ReactElement, type ReactNode } from 'react'
import { RichTableFrame } from './rich-table-frame.tsx'
import { readTableModel } from './rich-table-model.ts'
import { RichTableSourceContext, tableMarkdownFromSource, writeTableTexts } from './table-source.ts'

/**
 * The maximum number of cells inside a text, because a short text can define a table of 60,000 cells. The enlarged
 * table shows all of them.
 */
const MAX_CELLS_IN_TEXT = 4000

interface RichTableProps {
  /** The table's `thead` and `tbody`. */
  children?: ReactNode
  /** The table's position in the rendered text. */
  node?: { position?: { start: { offset?: number }; end: { offset?: number } } | undefined } | undefined
}

/** A table in rendered Markdown. */
export function RichTable({ children, node }: RichTableProps) {
  const { t } = useT('editor')
  const { source, rendered } = use(RichTableSourceContext)
  const model = useMemo(() => readTableModel(children), [children])
  const rowLimit = Math.max(1, Math.floor(MAX_CELLS_IN_TEXT / Math.max(1, model.headerText.length)))
  const isCut = model.rows.length > rowLimit
  const { start, end } = node?.position ?? {}
  return (
    <RichTableFrame
      model={model}
      getMarkdown={() =>
        tableMarkdownFromSource(source, rendered, start?.offset, end?.offset) || writeTableTexts(model)
      }
      footer={
        isCut
          ? (expand) => (
              <Button variant="ghost" size="sm" className="mt-1" onClick={expand}>
                {t(($) => $.table.expand)} · {t(($) => $.attachment.table_rows, { count: model.rows.length })}
              </Button>
            )
          : undefined
      }
    >
      {isCut ? Children.map(children, (section) => withFirstRows(section, rowLimit)) : children}
    </RichTableFrame>
  )
}

function withFirstRows(section: ReactNode, count: number): ReactNode {
  if (!isValidElement(section) || section.type === 'thead') return section
  const body = section as ReactElement<{ children?: ReactNode }>
  return cloneElement(body, {}, Children.toArray(body.props.children).slice(0, count))
}
