import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { FieldError } from '@quorvel/ui/components/field.tsx'
import { SegmentedToggle } from '@quorvel/ui/components/segmented.tsx'
import { useQuery } from '@tanstack/react-query'
import { Check, Clock, FolderKanban, Rocket, Webhook } from 'lucide-react'
import { useId, type ReactNode, type Ref } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { FormTriggerChevron } from '../../pickers/form-trigger-chevron.tsx'
import { formTriggerClass } from '../../pickers/form-trigger-class.ts'
import { ProjectIcon } from '../../projects/components/project-icon.tsx'
import { ProjectPicker } from '../../projects/components/project-picker.tsx'
import { OUTPUT_MODES } from '../autopilot-display.tsx'
import { AgentPicker } from '../pickers/agent-picker.tsx'
import { SubscriberMultiSelect } from '../pickers/subscriber-multi-select.tsx'
import type { AutopilotForm } from './use-autopilot-form.ts'

interface FormSectionProps {
  label: string
  required?: boolean
  hint?: string
  children: ReactNode
}

export function FormSection({ label, required = false, hint, children }: FormSectionProps) {
  const labelId = useId()
  return (
    <div role="group" aria-labelledby={labelId} className="flex min-w-0 flex-col gap-1.5">
      <div id={labelId} className="text-label">
        {label}
        {required && (
          <span aria-hidden className="ml-0.5 text-destructive">
            *
          </span>
        )}
      </div>
      {hint && <p className="text-caption text-muted-foreground">{hint}</p>}
      {children}
    </div>
  )
}

interface FormProps {
  form: AutopilotForm
}

export function AgentSection({ form, buttonRef }: FormProps & { buttonRef: Ref<HTMLButtonElement> }) {
  const { t } = useT('autopilots')
  const { getActorName } = useActorName()
  const errorId = useId()
  const { assignee_type, assignee_id } = form.fields
  const isMissing = form.missing.assignee
  const type = assignee_type === 'squad' ? 'squad' : 'agent'
  return (
    <FormSection label={t(($) => $.dialog.section_assignee)} required>
      <AgentPicker
        assignee={assignee_id ? { type, id: assignee_id } : null}
        onChange={({ type: nextType, id }) => form.set({ assignee_type: nextType, assignee_id: id })}
        triggerRender={
          <button
            ref={buttonRef}
            type="button"
            data-invalid={isMissing || undefined}
            aria-describedby={isMissing ? errorId : undefined}
            className={cn(formTriggerClass, isMissing && 'border-destructive')}
          />
        }
        trigger={
          <>
            {assignee_id ? (
              <>
                <ActorAvatar actorType={type} actorId={assignee_id} size="sm" showStatusDot profileLink={false} />
                <span className="truncate">{getActorName(type, assignee_id)}</span>
              </>
            ) : (
              <>
                <Rocket size={16} className="flex-none text-muted-foreground" />
                <span className="truncate text-muted-foreground">{t(($) => $.dialog.select_assignee)}</span>
              </>
            )}
            <FormTriggerChevron />
          </>
        }
      />
      {isMissing && <FieldError id={errorId}>{t(($) => $.dialog.error_assignee_required)}</FieldError>}
    </FormSection>
  )
}

export function ProjectSection({ form }: FormProps) {
  const { t } = useT('autopilots')
  const { project_id } = form.fields
  const { data } = useQuery(projectListOptions(useWorkspaceId()))
  const project = data?.projects.find(({ id }) => id === project_id)
  return (
    <FormSection label={t(($) => $.dialog.section_project)} hint={t(($) => $.dialog.project_hint)}>
      <ProjectPicker
        projectId={project_id}
        onUpdate={(change) => form.set(change)}
        triggerRender={<button type="button" className={formTriggerClass} />}
        trigger={
          <>
            {project ? (
              <>
                <ProjectIcon project={project} />
                <span className="truncate">{project.title}</span>
              </>
            ) : (
              <>
                <FolderKanban size={16} className="flex-none text-muted-foreground" />
                <span className="truncate text-muted-foreground">{t(($) => $.dialog.no_project)}</span>
              </>
            )}
            <FormTriggerChevron />
          </>
        }
      />
    </FormSection>
  )
}

export function OutputModeSection({ form }: FormProps) {
  const { t } = useT('autopilots')
  return (
    <FormSection label={t(($) => $.dialog.section_output_mode)}>
      {OUTPUT_MODES.map(({ mode }) => {
        const isChosen = form.fields.execution_mode === mode
        return (
          <button
            key={mode}
            type="button"
            aria-pressed={isChosen}
            onClick={() => form.set({ execution_mode: mode })}
            className={cn(formTriggerClass, isChosen && 'border-foreground')}
          >
            <span className="min-w-0 flex-1">
              <span className="block text-label">{t(($) => $.dialog.output_modes[mode].label)}</span>
              <span className="block text-caption text-muted-foreground">
                {t(($) => $.dialog.output_modes[mode].description)}
              </span>
            </span>
            <span
              aria-hidden
              className={cn(
                'grid size-4 flex-none place-items-center rounded-full border border-input',
                isChosen && 'border-primary bg-primary text-primary-foreground',
              )}
            >
              {isChosen && <Check size={12} />}
            </span>
          </button>
        )
      })}
    </FormSection>
  )
}

export function SubscribersSection({ form }: FormProps) {
  const { t } = useT('autopilots')
  return (
    <FormSection label={t(($) => $.dialog.section_subscribers)} hint={t(($) => $.dialog.subscribers_hint)}>
      <SubscriberMultiSelect
        selectedIds={form.fields.subscriber_user_ids}
        onChange={(subscriber_user_ids) => form.set({ subscriber_user_ids })}
      />
    </FormSection>
  )
}

export function TriggerKindSection({ form }: FormProps) {
  const { t } = useT('autopilots')
  return (
    <FormSection label={t(($) => $.dialog.section_trigger_kind)}>
      <SegmentedToggle
        label={t(($) => $.dialog.section_trigger_kind)}
        value={form.triggerKind}
        onChange={form.setTriggerKind}
        options={[
          [
            'schedule',
            <>
              <Clock /> {t(($) => $.dialog.trigger_kind_schedule)}
            </>,
          ],
          [
            'webhook',
            <>
              <Webhook /> {t(($) => $.dialog.trigger_kind_webhook)}
            </>,
          ],
        ]}
      />
    </FormSection>
  )
}
