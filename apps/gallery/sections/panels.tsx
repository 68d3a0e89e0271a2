/*
 * Shows an accordion and a small detail column in two resizable panels within a box of fixed
 * height. The accordion entries are built from title and text pairs, while the second panel holds
 * a truncated line with a tooltip and a paragraph with an animated border.
 */
import { BorderBeam } from '@quorvel/ui/components/border-beam.tsx'
import { TruncatedTooltip } from '@quorvel/ui/components/truncated-tooltip.tsx'
import {
  AccordionHeader,
  AccordionItem,
  AccordionPanel,
  AccordionRoot,
  AccordionTrigger,
} from '@quorvel/ui/components/accordion.tsx'
import { ResizableHandle, ResizablePanel, ResizablePanelGroup } from '@quorvel/ui/components/resizable.tsx'
import { Separator } from '@quorvel/ui/components/separator.tsx'
import { ChevronRight } from 'lucide-react'
import { useWords } from '../settings.ts'

export function Panels() {
  const words = useWords()
  // Each pair is a title followed by its text. The list is built during render because the words
  // come from a hook. Titles serve as React keys, so they must differ, while the position serves
  // as the accordion value.
  const folds = [
    [words.noAutopilots, words.autopilotText],
    [words.notSaved, words.sameMoment],
    [words.handTitle, words.handText],
  ]
  // The default value [0, 1, 2] names the three positions and opens all of them at first; a fourth
  // pair would get index 3 and start closed unless 3 is added. The chevron turns through the group
  // class on the trigger, so removing that class stops the rotation.
  return (
    <div className="h-40 max-w-3xl overflow-hidden rounded-card border border-surface-border">
      <ResizablePanelGroup>
        <ResizablePanel minSize={200}>
          <AccordionRoot multiple defaultValue={[0, 1, 2]} className="h-full overflow-y-scroll py-2 pr-2 pl-4">
            {folds.map(([title, text], index) => (
              <AccordionItem key={title} value={index}>
                <AccordionHeader>
                  <AccordionTrigger className="group flex min-h-8 items-center gap-1 rounded-xs text-left text-label">
                    <ChevronRight size={14} className="transition-transform group-data-panel-open:rotate-90" />
                    {title}
                  </AccordionTrigger>
                </AccordionHeader>
                <AccordionPanel className="pl-4.5 text-label font-normal text-muted-foreground">{text}</AccordionPanel>
              </AccordionItem>
            ))}
          </AccordionRoot>
        </ResizablePanel>
        <ResizableHandle withHandle aria-label={words.choose} />
        <ResizablePanel minSize={200} className="flex flex-col gap-4 border-l p-4">
          <TruncatedTooltip content={words.handText} focusable>
            <p className="truncate">{words.handText}</p>
          </TruncatedTooltip>
          <Separator />
          <p className="relative rounded-card border border-surface-border p-3">
            {words.working}
            <BorderBeam />
          </p>
        </ResizablePanel>
      </ResizablePanelGroup>
    </div>
  )
}
