import { BUILT_IN_THEMES, findBuiltInTheme } from '@quorvel/core/appearance/themes/built-in-themes.ts'
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import { SUPPORTED_LOCALES, type Locale } from '@quorvel/core/i18n/languages.ts'
import { loadTexts } from '@quorvel/core/locales/load-texts.ts'
import { useColourMode, type ColourMode } from '@quorvel/ui/colour-mode.tsx'
import { ThemeProvider } from '@quorvel/ui/components/theme-provider.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { Toaster } from '@quorvel/ui/components/sonner.tsx'
import { useEffect, useMemo, useState, type ComponentType } from 'react'
import { AppsAndPullRequests } from './sections/apps-and-pull-requests.tsx'
import { Buttons } from './sections/buttons.tsx'
import { Choices } from './sections/choices.tsx'
import { FeatureIntros } from './sections/feature-intros.tsx'
import { Fields } from './sections/fields.tsx'
import { FiltersAndDisplay } from './sections/filters-and-display.tsx'
import { IssueParts } from './sections/issue-parts.tsx'
import { Lists } from './sections/lists.tsx'
import { Marks } from './sections/marks.tsx'
import { ObjectPages } from './sections/object-page.tsx'
import { Overlays } from './sections/overlays.tsx'
import { Panels } from './sections/panels.tsx'
import { People } from './sections/people.tsx'
import { SettingsBlocks } from './sections/settings-blocks.tsx'
import { States } from './sections/states.tsx'
import { WrittenTexts } from './sections/written-texts.tsx'
import { keepSettings, readSettings, WordsContext, type Settings } from './settings.ts'
import { wordsOf } from './words.ts'

/** The sections by heading. To add one, create a file in `sections/` and list it here. */
const sections: Record<string, ComponentType> = {
  Buttons,
  Fields,
  Choices,
  'Menus and dialogs': Overlays,
  Marks,
  People,
  Panels,
  Lists,
  'Page without items': FeatureIntros,
  'Page of an object': ObjectPages,
  'Parts of the settings': SettingsBlocks,
  'Written texts': WrittenTexts,
  'Parts of an issue': IssueParts,
  'Filters and display': FiltersAndDisplay,
  'Apps and pull requests': AppsAndPullRequests,
  'Empty, loading, error': States,
}

export function Gallery() {
  const [settings, setSettings] = useState(readSettings)
  const [texts, setTexts] = useState<Awaited<ReturnType<typeof loadTexts>>>()
  const words = useMemo(() => wordsOf(settings.locale), [settings.locale])
  useEffect(() => {
    keepSettings(settings)
    document.documentElement.lang = settings.locale
    document.documentElement.style.setProperty('--font-scale', String(settings.textSize / 14))
  }, [settings])
  useEffect(() => void loadTexts(settings.locale).then(setTexts), [settings.locale])
  if (!texts) return null
  return (
    <I18nProvider locale={settings.locale} resources={texts}>
      <ThemeProvider>
        <WordsContext value={words}>
          <ThemeStyles id={settings.theme} />
          <Bar settings={settings} onChange={setSettings} />
          <main className="min-h-screen bg-page-canvas">
            {Object.entries(sections).map(([name, Section]) => (
              <section key={name} aria-label={name} className="overflow-x-auto border-b border-border px-8 py-7">
                <h2 className="mb-5 text-title-sm">{name}</h2>
                <Section />
              </section>
            ))}
          </main>
          <Toaster />
        </WordsContext>
      </ThemeProvider>
    </I18nProvider>
  )
}

/**
 * Applies a theme like the application does: adds its style sheet, and sets the defaults of its options as attributes
 * of the root element.
 */
function ThemeStyles({ id }: { id: string }) {
  const { css, options = [] } = findBuiltInTheme(id) ?? BUILT_IN_THEMES[0]!
  useEffect(() => {
    const root = document.documentElement
    const chosen = options.flatMap((option) =>
      option.type === 'select' || (option.type === 'toggle' && option.default)
        ? [[`data-theme-option-${option.id}`, option.type === 'toggle' ? 'on' : option.default] as const]
        : [],
    )
    for (const [name, value] of chosen) root.setAttribute(name, value)
    return () => {
      for (const [name] of chosen) root.removeAttribute(name)
    }
  }, [options])
  return <style>{css}</style>
}

const modes: ColourMode[] = ['system', 'light', 'dark']
const textSizes = [12, 13, 14, 15, 16, 18]

function Bar({ settings, onChange }: { settings: Settings; onChange: (settings: Settings) => void }) {
  const { mode, setMode } = useColourMode()
  return (
    <header className="sticky top-0 z-10 flex h-12 items-center gap-2 border-b border-border bg-page-canvas px-8">
      <h1 className="mr-auto text-title-sm">Gallery</h1>
      <Pick label="Colour mode" value={mode} options={modes} onPick={setMode} />
      <Pick
        label="Theme"
        value={settings.theme}
        options={BUILT_IN_THEMES.map(({ id }) => id)}
        onPick={(theme) => onChange({ ...settings, theme })}
      />
      <Pick
        label="Language"
        value={settings.locale}
        options={SUPPORTED_LOCALES}
        onPick={(locale: Locale) => onChange({ ...settings, locale })}
      />
      <Pick
        label="Text size"
        value={settings.textSize}
        options={textSizes}
        onPick={(textSize) => onChange({ ...settings, textSize })}
      />
    </header>
  )
}

interface PickProps<Value> {
  label: string
  value: Value
  options: readonly Value[]
  onPick: (value: Value) => void
}

function Pick<Value extends string | number>({ label, value, options, onPick }: PickProps<Value>) {
  return (
    <Select value={value} onValueChange={(next) => next !== null && onPick(next)}>
      <SelectTrigger size="sm" aria-label={label} className="w-28">
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        {options.map((option) => (
          <SelectItem key={option} value={option}>
            {option}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  )
}
