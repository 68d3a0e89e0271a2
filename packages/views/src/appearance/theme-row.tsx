import { useColorThemes } from '@quorvel/core/appearance/active-theme.ts'
import { useInstalledThemesStore } from '@quorvel/core/appearance/installed/installed-themes-store.ts'
import { useAppearanceStore } from '@quorvel/core/appearance/preferences/appearance-store.ts'
import { BUILT_IN_THEMES } from '@quorvel/core/appearance/themes/built-in-themes.ts'
import type { ThemeRecord } from '@quorvel/core/appearance/themes/theme-record.ts'
import { useThemeLabel } from '@quorvel/core/appearance/use-theme-label.ts'
import { ownValue } from '@quorvel/core/lib/own-value.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useAppliedMode } from '@quorvel/ui/colour-mode.tsx'
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectSeparator,
  SelectTrigger,
  SelectValue,
} from '@quorvel/ui/components/select.tsx'
import { Fragment } from 'react'
import { SettingsRow } from '../settings/blocks/settings-row.tsx'
import { ThemesButton } from './manage/themes-button.tsx'
import { ThemeSwatch } from './theme-swatch.tsx'

export function ThemeRow() {
  const { t } = useT('settings')
  const label = t(($) => $.appearance.theme.title)
  return (
    <SettingsRow anchor="theme" label={label} description={t(($) => $.appearance.theme.description)} size="none">
      <div className="flex min-w-0 flex-wrap items-center justify-end gap-2">
        <ThemeSelect label={label} />
        <ThemesButton />
      </div>
    </SettingsRow>
  )
}

interface ThemeGroup {
  id: 'built_in' | 'installed' | 'folder'
  themes: readonly ThemeRecord[]
  noteOf?: (theme: ThemeRecord) => string | undefined
}

function ThemeSelect({ label }: { label: string }) {
  const { t } = useT('settings')
  const { themes, selected } = useColorThemes()
  const { themes: installed, folders } = useInstalledThemesStore()
  const choose = useAppearanceStore((state) => state.set)
  const labelOf = useThemeLabel()
  const mode = useAppliedMode()
  const folderOf = ({ id }: ThemeRecord) => ownValue(folders, id)
  const groups: ThemeGroup[] = [
    { id: 'built_in', themes: BUILT_IN_THEMES },
    { id: 'installed', themes: installed.filter((theme) => !folderOf(theme)), noteOf: ({ author }) => author },
    { id: 'folder', themes: installed.filter(folderOf), noteOf: folderOf },
  ]
  return (
    <Select
      items={themes.map((theme) => ({ value: theme.id, label: labelOf(theme) }))}
      value={selected.id}
      onValueChange={(id) => id && choose({ theme: id })}
    >
      <SelectTrigger aria-label={label} className="w-44 min-w-36 flex-1">
        <SelectValue>
          {() => (
            <>
              <ThemeSwatch theme={selected} mode={mode} />
              <span className="truncate">{labelOf(selected)}</span>
            </>
          )}
        </SelectValue>
      </SelectTrigger>
      <SelectContent align="end" alignItemWithTrigger={false} className="w-auto min-w-60">
        {groups
          .filter((group) => group.themes.length > 0)
          .map(({ id, themes: listed, noteOf }, index) => (
            <Fragment key={id}>
              {index > 0 && <SelectSeparator />}
              <SelectGroup>
                <SelectLabel>{t(($) => $.appearance.theme[id])}</SelectLabel>
                {listed.map((theme) => (
                  <SelectItem key={theme.id} value={theme.id}>
                    <ThemeSwatch theme={theme} mode={mode} />
                    <span className="max-w-48 truncate">{labelOf(theme)}</span>
                    {noteOf?.(theme) && (
                      <span className="ml-auto max-w-40 truncate pl-4 text-caption text-muted-foreground">
                        {noteOf(theme)}
                      </span>
                    )}
                  </SelectItem>
                ))}
              </SelectGroup>
            </Fragment>
          ))}
      </SelectContent>
    </Select>
  )
}
