import type { ChildProgress } from '@quorvel/core/issues/queries/sub-issues.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import type { IssueMap } from '../grouping/board-group.ts'
import type { StackItems } from '../../windowing/stack-items.ts'
import { WindowedStack } from '../../windowing/windowed-stack.tsx'
import { DraggableBoardCard } from './draggable-board-card.tsx'

/** Longer columns only render the cards near the visible part. */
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
  /** The project whose page this is. Its cards don't show the project. */
  projectId?: string
  disableSorting: boolean
  heights: StackItems['heights']
  /** Whether this is a cell of a swimlane instead of a column. */
  isCell?: boolean
}

/** The cards of a column or swimlane cell. */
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
          // `contain` avoids repainting all cards when one of them is added or removed.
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

/** A simplified card, which renders fast enough to be shown during fast scrolling. */
const RushingCard = ({ issue, height }: { issue: Issue; height: number }) => (
  <p
    className="rounded-board-card border border-surface-border bg-surface px-2.5 py-3 font-mono text-caption text-faint-foreground"
    style={{ height: height - GAP, marginBottom: GAP }}
  >
    {issue.identifier}
  </p>
)
