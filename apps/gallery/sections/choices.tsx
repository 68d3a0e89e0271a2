/*
 * Draws the controls for choosing something: checkboxes, radios, switches, pills, tabs, segmented
 * controls, sliders, toggles and a collapsible section. The first part is a table in which small
 * draw functions receive the props of one state and apply them to a whole group of controls. Most
 * controls there keep their own state through default values. The controls below the table share
 * one chosen view, and the first slider has its value held in the component.
 */
import { ClearablePillButton, PillButton } from '@quorvel/ui/components/pill-button.tsx'
import { Checkbox } from '@quorvel/ui/components/checkbox.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { RadioGroup, RadioGroupItem } from '@quorvel/ui/components/radio-group.tsx'
import { Switch } from '@quorvel/ui/components/switch.tsx'
import { Slider } from '@quorvel/ui/components/slider.tsx'
import { Toggle } from '@quorvel/ui/components/toggle.tsx'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '@quorvel/ui/components/collapsible.tsx'
import { Segmented, SegmentedToggle } from '@quorvel/ui/components/segmented.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@quorvel/ui/components/tabs.tsx'
import { CalendarDays, ChevronRight, LayoutList, SquareKanban, Table2 } from 'lucide-react'
import { useState } from 'react'
import { held, StatesTable } from '../states-table.tsx'
import { useWords } from '../settings.ts'

export function Choices() {
  const words = useWords()
  // Decides whether the clearable pill gets an onClear handler. It starts true and clearing sets
  // it to false, after which the handler is undefined. Nothing here sets it back, so the pill
  // stays cleared until the component mounts again.
  const [due, setDue] = useState(true)
  // Draws the unchecked, checked and indeterminate boxes together, so one call covers all three
  // values in one state. The props are spread last and reach each box alike.
  const pair = (props: object) => (
    <div className="flex gap-3">
      <Checkbox aria-label={words.notify} {...props} />
      <Checkbox aria-label={words.notify} defaultChecked {...props} />
      <Checkbox aria-label={words.notify} indeterminate {...props} />
    </div>
  )
  // The state props go to the items and not to the group, so held.hover marks both radios while
  // the group keeps its default of 'weekly'. That value must match one of the items, or neither
  // would start selected.
  const radios = (props: object) => (
    <RadioGroup defaultValue="weekly" aria-label={words.choose} className="flex gap-3">
      <RadioGroupItem value="daily" aria-label={words.daily} {...props} />
      <RadioGroupItem value="weekly" aria-label={words.weekly} {...props} />
    </RadioGroup>
  )
  // Shows off and on side by side. Besides the held states it also takes a size, which the fourth
  // column uses for the small switches.
  const switches = (props: object) => (
    <div className="flex items-center gap-3">
      <Switch aria-label={words.notify} {...props} />
      <Switch aria-label={words.notify} defaultChecked {...props} />
    </div>
  )
  // Cells belong to columns by position, so the two nulls in the label row keep the small switch
  // in the fourth column and the disabled checkbox in the fifth. The fourth column is shared:
  // ticks and radios show invalid there, switches show small, and the pill row puts its clearable
  // pill there. The tabs choose their panel by matching values, so a trigger and its content must
  // carry the same string, with 'list' open at first.
  return (
    <div className="flex flex-wrap gap-x-16 gap-y-8">
      <StatesTable
        states={['Rest', 'Hover', 'Focus', 'Invalid or small', 'Disabled']}
        rows={{
          tick: [
            pair({}),
            pair(held.hover),
            pair(held.focus),
            pair({ 'aria-invalid': true }),
            pair({ disabled: true }),
          ],
          radio: [
            radios({}),
            radios(held.hover),
            radios(held.focus),
            radios({ 'aria-invalid': true }),
            radios({ disabled: true }),
          ],
          switch: [
            switches({}),
            switches(held.hover),
            switches(held.focus),
            switches({ size: 'sm' }),
            switches({ disabled: true }),
          ],
          label: [
            <Label key="tick">
              <Checkbox defaultChecked />
              {words.notify}
            </Label>,
            null,
            null,
            <Label key="switch">
              <Switch size="sm" />
              {words.notify}
            </Label>,
            <Label key="disabled">
              <Checkbox disabled />
              {words.notify}
            </Label>,
          ],
          pill: [
            <PillButton key="pill">{words.status}</PillButton>,
            <PillButton key="hover" {...held.hover}>
              {words.status}
            </PillButton>,
            <PillButton key="focus" {...held.focus}>
              {words.status}
            </PillButton>,
            <ClearablePillButton key="clear" clearLabel={words.clear} onClear={due ? () => setDue(false) : undefined}>
              <CalendarDays size={14} />
              {words.dueDate}
            </ClearablePillButton>,
            <PillButton key="disabled" disabled>
              {words.status}
            </PillButton>,
          ],
        }}
      />
      <Tabs defaultValue="list">
        <TabsList>
          <TabsTrigger value="list">
            <LayoutList />
            {words.list}
          </TabsTrigger>
          <TabsTrigger value="board">
            <SquareKanban />
            {words.board}
          </TabsTrigger>
          <TabsTrigger value="table">
            <Table2 />
            {words.table}
          </TabsTrigger>
        </TabsList>
        <TabsContent value="list">{words.list}</TabsContent>
        <TabsContent value="board">{words.board}</TabsContent>
        <TabsContent value="table">{words.table}</TabsContent>
      </Tabs>
      <Switches />
    </div>
  )
}

/** Segmented controls, sliders, toggles and a collapsible section. */
function Switches() {
  const words = useWords()
  // Shared by both segmented controls, so a choice in one also moves the other. Their option lists
  // differ in shape, objects in one and pairs in the other, but must offer the same values for
  // this to work.
  const [view, setView] = useState('list')
  const [zoom, setZoom] = useState(40)
  // The slider callback may hand over one number or a list. Wrapping and flattening treats both
  // alike: 40 becomes [40] and gives 40, [20, 60] gives 20, and an empty list falls back to 0. The
  // second slider has a list of two as its default and so shows a range. The chevron turns through
  // the trigger's group class, so that class must stay for the arrow to follow the open panel.
  return (
    <div className="flex w-72 flex-col gap-4 text-label font-normal">
      <Segmented
        label={words.choose}
        value={view}
        onChange={setView}
        options={[
          { value: 'list', label: words.list },
          { value: 'board', label: words.board },
        ]}
      />
      <SegmentedToggle
        label={words.choose}
        value={view}
        onChange={setView}
        options={[
          ['list', words.list],
          ['board', words.board],
        ]}
      />
      <Slider aria-label={words.start} value={zoom} onValueChange={(next) => setZoom([next].flat()[0] ?? 0)} />
      <Slider aria-label={words.start} defaultValue={[20, 60]} disabled />
      <div className="flex gap-2">
        <Toggle variant="outline" defaultPressed>
          {words.preview}
        </Toggle>
        <Toggle>{words.filter}</Toggle>
      </div>
      <Collapsible defaultOpen>
        <CollapsibleTrigger className="group flex items-center gap-1 text-label">
          <ChevronRight size={14} className="transition-transform group-data-panel-open:rotate-90" />
          {words.status}
        </CollapsibleTrigger>
        <CollapsibleContent className="pl-5 text-muted-foreground">{words.autopilotText}</CollapsibleContent>
      </Collapsible>
    </div>
  )
}
