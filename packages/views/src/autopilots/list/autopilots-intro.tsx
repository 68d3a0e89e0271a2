import { useT } from '@quorvel/core/lib/use-t.ts'
import { describeSchedule } from '@quorvel/core/schedules/describe-schedule.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { CalendarClock, Plus } from 'lucide-react'
import { FeatureIntro } from '../../layout/feature-intro/feature-intro.tsx'
import { AutopilotIcon } from '../autopilot-display.tsx'
import { AUTOPILOT_TEMPLATES, type AutopilotTemplate } from '../autopilot-templates.ts'

interface AutopilotsIntroProps {
  /** Opens the dialog for a new autopilot. Without a template, its fields are empty. */
  onCreate: (template?: AutopilotTemplate) => void
}

/** Shown if the workspace has no autopilots. */
export function AutopilotsIntro({ onCreate }: AutopilotsIntroProps) {
  const { t } = useT('autopilots')
  const templates = t(($) => $.intro.templates)
  return (
    <FeatureIntro
      icon={AutopilotIcon}
      label={t(($) => $.intro.label)}
      title={t(($) => $.intro.title)}
      description={t(($) => $.intro.description)}
      docs="autopilots"
      aside="wide"
      columns={[
        t(($) => $.page.table.name),
        t(($) => $.page.table.trigger),
        t(($) => $.page.table.assignee),
        t(($) => $.page.table.last_run),
        t(($) => $.page.table.next_run),
        t(($) => $.page.table.status),
      ]}
      action={
        <Button onClick={() => onCreate()}>
          <Plus />
          {t(($) => $.page.new_autopilot)}
        </Button>
      }
    >
      <p className="mb-2 text-caption font-medium text-muted-foreground">{templates}</p>
      <ul aria-label={templates} className="grid gap-2 @2xl/intro:grid-cols-2">
        {AUTOPILOT_TEMPLATES.map((template) => (
          <li key={template.id}>
            <TemplateCard template={template} onCreate={onCreate} />
          </li>
        ))}
      </ul>
    </FeatureIntro>
  )
}

function TemplateCard({ template, onCreate }: AutopilotsIntroProps & { template: AutopilotTemplate }) {
  const { t } = useT('autopilots')
  const { id, icon: Icon, schedule } = template
  const words = describeSchedule(t, { ...schedule, timezone: 'UTC', raw: null })
  return (
    <button
      type="button"
      onClick={() => onCreate(template)}
      className="flex h-full w-full flex-col gap-1 rounded-card border border-surface-border bg-surface p-3 text-left hover:bg-surface-hover"
    >
      <span className="flex items-center gap-2 text-label">
        <Icon size={16} aria-hidden className="flex-none text-muted-foreground" />
        {t(($) => $.templates[id].title)}
      </span>
      <span className="line-clamp-2 text-caption text-muted-foreground">{t(($) => $.templates[id].summary)}</span>
      {words && (
        <span className="mt-auto flex items-center gap-1.5 pt-1 text-caption text-faint-foreground">
          <CalendarClock size={14} aria-hidden className="flex-none" />
          {words}
        </span>
      )}
    </button>
  )
}
