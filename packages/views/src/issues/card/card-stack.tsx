import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { IssueMap } from '../grouping/board-group.ts'
import type { StackItems } from '../../windowing/stack-items.ts'
import { WindowedStack } from '../../windowing/windowed-stack.tsx'
import { DraggableBoardCard } from './draggable-board-card.tsx'

/** Up to this many cards are all drawn. */
const BOARD_VIRTUALIZE_THRESHOLD = 30
export const BOARD_CARD_ESTIMATED_HEIGHT = 110
const OVERSCAN = 300
const GAP = 6

const estimate = () => BOARD_CARD_ESTIMATED_HEIGHT
export const cardItems = (keys: readonly string[], heights: StackItems['heights']): StackItems => ({
  keys,
  heights,
  estimate,
})

export interface CardStackProps {
  issueIds: readonly string[]
  issueMap: IssueMap
  childProgressMap: ReadonlyMap<string, ChildProgress>
  projectMap: ReadonlyMap<string, Project>
  /** Goes without saying on the cards. */
  projectId?: string
  disableSorting: boolean
  heights: StackItems['heights']
  /** One of the cells of a lane. */
  isCell?: boolean
}

/** The cards of a column or of a cell. */
export function CardStack(props: CardStackProps) {
  const { issueIds, issueMap, childProgressMap, projectMap, projectId, disableSorting, heights, isCell } = props
  const isAllDrawn = !isCell && issueIds.length <= BOARD_VIRTUALIZE_THRESHOLD
  return (
    <WindowedStack {...cardItems(issueIds, heights)} margin={isAllDrawn ? Infinity : OVERSCAN} isOneOfSeveral={isCell}>
      {(index, heightAtRush) => {
        const issue = issueMap.get(issueIds[index]!)
        if (!issue) return null
        if (heightAtRush !== undefined) return <RushingCard issue={issue} height={heightAtRush} />
        return (
          // Contained, or all cards are painted again when one of them comes or goes.
          <div className="contain-layout" style={{ paddingBottom: GAP }}>
            <DraggableBoardCard
              issue={issue}
              childProgress={childProgressMap.get(issue.id)}
              project={issue.project_id === projectId ? undefined : projectMap.get(issue.project_id ?? '')}
              disableSorting={disableSorting}
            />
          </div>
        )
      }}
    </WindowedStack>
  )
}

/** What one sees of a card that rushes by. */
const RushingCard = ({ issue, height }: { issue: Issue; height: number }) => (
  <p
    className="rounded-board-card border border-surface-border bg-surface px-2.5 py-3 font-mono text-caption text-faint-foreground"
    style={{ height: height - GAP, marginBottom: GAP }}
  >
    {issue.identifier}
  </p>
)
