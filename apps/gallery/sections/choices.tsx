import { ClearablePillButton, PillButton } from '@quorvel/ui/components/common/pill-button.tsx'
import { Checkbox } from '@quorvel/ui/components/ui/checkbox.tsx'
import { Label } from '@quorvel/ui/components/ui/label.tsx'
import { RadioGroup, RadioGroupItem } from '@quorvel/ui/components/ui/radio-group.tsx'
import { Switch } from '@quorvel/ui/components/ui/switch.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@quorvel/ui/components/ui/tabs.tsx'
import { CalendarDays, LayoutList, SquareKanban, Table2 } from 'lucide-react'
import { useState } from 'react'
import { StatesTable } from '../states-table.tsx'
import { useWords } from '../settings.ts'

export function Choices() {
  const words = useWords()
  const [due, setDue] = useState(true)
  const pair = (props: object) => (
    <div className="flex gap-2">
      <Checkbox aria-label={words.notify} {...props} />
      <Checkbox aria-label={words.notify} defaultChecked {...props} />
      <Checkbox aria-label={words.notify} indeterminate {...props} />
    </div>
  )
  const radios = (props: object) => (
    <RadioGroup defaultValue="weekly" aria-label={words.choose} className="flex gap-2">
      <RadioGroupItem value="daily" aria-label={words.daily} {...props} />
      <RadioGroupItem value="weekly" aria-label={words.weekly} {...props} />
    </RadioGroup>
  )
  const switches = (props: object) => (
    <div className="flex items-center gap-2">
      <Switch aria-label={words.notify} {...props} />
      <Switch aria-label={words.notify} defaultChecked {...props} />
    </div>
  )
  return (
    <div className="flex flex-wrap gap-x-16 gap-y-8">
      <StatesTable
        states={['Rest', 'Invalid or small', 'Disabled']}
        rows={{
          tick: [pair({}), pair({ 'aria-invalid': true }), pair({ disabled: true })],
          radio: [radios({}), radios({ 'aria-invalid': true }), radios({ disabled: true })],
          switch: [switches({}), switches({ size: 'sm' }), switches({ disabled: true })],
          label: [
            <Label key="tick">
              <Checkbox defaultChecked />
              {words.notify}
            </Label>,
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
    </div>
  )
}
