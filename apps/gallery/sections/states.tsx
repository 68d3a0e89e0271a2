/*
 * Puts four states of a list side by side: nothing created yet, nothing that matches the filters,
 * a failed load and a load in progress. The first three are variants of Empty, and the last is
 * built from Skeleton bars. The texts come from useWords, so they follow the gallery's language.
 * The buttons have no handlers, so pressing them does nothing.
 */
import { Button } from '@quorvel/ui/components/button.tsx'
import { Empty, EmptyActions, EmptyDescription, EmptyMedia, EmptyTitle } from '@quorvel/ui/components/empty.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { ClockArrowUp, CloudOff, Plus, Search } from 'lucide-react'
import { useWords } from '../settings.ts'

/**
 * Widths of the title bars in the loading state, one for each placeholder row. They also serve as
 * React keys, so no width may occur twice; a sixth distinct entry would add a sixth row.
 */
const titles = ['62%', '44%', '71%', '53%', '38%']

export function States() {
  const words = useWords()
  return (
    <div className="grid gap-8 lg:grid-cols-4">
      <Empty>
        <EmptyMedia>
          <ClockArrowUp />
        </EmptyMedia>
        <EmptyTitle>{words.noAutopilots}</EmptyTitle>
        <EmptyDescription>{words.autopilotText}</EmptyDescription>
        <EmptyActions>
          <Button size="sm">
            <Plus />
            {words.newAutopilot}
          </Button>
        </EmptyActions>
      </Empty>
      <Empty size="compact">
        <EmptyMedia>
          <Search />
        </EmptyMedia>
        <EmptyTitle>{words.noMatch}</EmptyTitle>
        <EmptyDescription>{words.filtersOn}</EmptyDescription>
        <EmptyActions>
          <Button size="sm" variant="outline">
            {words.clearAll}
          </Button>
        </EmptyActions>
      </Empty>
      <Empty role="alert">
        <EmptyMedia tone="destructive">
          <CloudOff />
        </EmptyMedia>
        <EmptyTitle>{words.notLoaded}</EmptyTitle>
        <EmptyDescription>{words.noAnswer}</EmptyDescription>
        <EmptyActions>
          <Button size="sm" variant="outline">
            {words.tryAgain}
          </Button>
        </EmptyActions>
      </Empty>
      <div className="flex flex-col py-7">
        {titles.map((width) => (
          <div key={width} className="flex h-9 items-center gap-3">
            <Skeleton className="size-3.5" />
            <Skeleton className="h-2.5 w-13" />
            <div className="flex-1">
              <Skeleton className="h-2.5" style={{ width }} />
            </div>
            <Skeleton className="size-5 rounded-full" />
          </div>
        ))}
      </div>
    </div>
  )
}
