import { Tabs, TabsList, TabsTrigger } from '@quorvel/ui/components/tabs.tsx'

interface SettingsViewTabsProps<Value extends string> {
  /** The accessible name of the tab list. */
  label: string
  items: readonly { value: Value; label: string; count?: number }[]
  value: Value
  /** Also called if the current view is selected again. */
  onChange: (value: Value) => void
}

/** Tabs for switching between several lists on one settings tab. */
export const SettingsViewTabs = <Value extends string>({
  label,
  items,
  value,
  onChange,
}: SettingsViewTabsProps<Value>) => (
  <Tabs value={value}>
    <TabsList aria-label={label} className="flex-wrap">
      {items.map((item) => (
        <TabsTrigger key={item.value} value={item.value} className="max-lg:px-2" onClick={() => onChange(item.value)}>
          {item.label}
          {item.count !== undefined && (
            <span className="text-caption font-normal text-muted-foreground tabular-nums">{item.count}</span>
          )}
        </TabsTrigger>
      ))}
    </TabsList>
  </Tabs>
)
