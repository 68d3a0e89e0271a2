/*
 * Renders the editor for a list of event filter rules, each with an event, actions and optional
 * conditions. The drafts belong to the parent: an edit in a condition goes up through its rule to
 * the section, which passes a complete new list to `onChange`. Errors travel the other way, as
 * maps that each row searches by its own draft key. They are computed only while `showErrors` is
 * set, so a new, empty rule isn't marked as faulty at once.
 */
import { useConfigStore } from '@quorvel/core/config/config-store.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Checkbox } from '@quorvel/ui/components/checkbox.tsx'
import { Field, FieldError, FieldLabel } from '@quorvel/ui/components/field.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Label } from '@quorvel/ui/components/label.tsx'
import { Select, SelectContent, SelectTrigger, SelectValue } from '@quorvel/ui/components/select.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useIsShownAgain } from '@quorvel/ui/hooks/use-is-shown-again.ts'
import { BookOpen, ListFilter, Plus, X } from 'lucide-react'
import { useEffect, useId, useMemo, useRef } from 'react'
import { featureDocsHref } from '../../layout/feature-intro/feature-docs.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import {
  CONDITION_OPS,
  MAX_CONDITIONS,
  MAX_PATH_LENGTH,
  MAX_VALUES,
  newConditionDraft,
  newRuleDraft,
  resolveEventFilterDrafts,
  type ConditionDraft,
  type EventFilterDraft,
  type ResolvedEventFilters,
} from './event-filter-drafts.ts'

interface WebhookEventFilterSectionProps {
  /**
   * Rows are matched by `key`, so keys must be unique within the list and stay the same while a
   * draft is edited.
   */
  drafts: readonly EventFilterDraft[]
  /**
   * Receives a new array and never a changed one. The handlers build it from the drafts of the
   * latest render, so the parent has to pass the result back as `drafts` before the next edit, or
   * that edit would start from the old list.
   */
  onChange: (drafts: EventFilterDraft[]) => void
  /**
   * The edit dialog sets this once saving was refused because of invalid drafts.
   */
  showErrors: boolean
}

/** Edits the filters for webhook requests that start the autopilot. */
export function WebhookEventFilterSection({ drafts, onChange, showErrors }: WebhookEventFilterSectionProps) {
  const { t } = useT('autopilots')
  const section = useRef<HTMLElement>(null)
  // Resolving an empty list gives empty error maps, which hides the errors without a second code
  // path. Once errors are shown, each change to the drafts resolves them again, so a message
  // disappears as soon as its field is corrected.
  const { errors } = useMemo(() => resolveEventFilterDrafts(showErrors ? drafts : []), [drafts, showErrors])
  const isShownAgain = useIsShownAgain()
  // Moves the focus to the first faulty field in document order when the errors appear. Effects
  // run after the DOM is updated, so the `aria-invalid` attributes are already there to be found.
  // The drafts are deliberately no dependency: otherwise typing in one field could move the focus
  // to another.
  useEffect(() => {
    if (showErrors && !isShownAgain.current) section.current?.querySelector<HTMLElement>('[aria-invalid=true]')?.focus()
  }, [showErrors, isShownAgain])
  return (
    <section ref={section} aria-label={t(($) => $.dialog.event_filter_label)} className="flex flex-col gap-2">
      <div className="flex items-center gap-2 text-label">
        <ListFilter size={14} aria-hidden className="text-muted-foreground" />
        {t(($) => $.dialog.event_filter_label)}
        <FilterDocsLink />
      </div>
      {drafts.map((rule) => (
        <RuleFields
          key={rule.key}
          rule={rule}
          errors={errors}
          onChange={(next) => onChange(drafts.map((other) => (other.key === rule.key ? next : other)))}
          onRemove={() => onChange(drafts.filter(({ key }) => key !== rule.key))}
        />
      ))}
      <Button variant="outline" size="sm" className="w-fit" onClick={() => onChange([...drafts, newRuleDraft()])}>
        <Plus />
        {t(($) => $.dialog.event_filter_add_rule)}
      </Button>
      <p className="text-caption text-muted-foreground">{t(($) => $.dialog.event_filter_hint)}</p>
    </section>
  )
}

/**
 * Returns the language of the documentation to link to. The documentation is available in fewer languages than the
 * application.
 */
const docsLanguage = (locale: string): string => {
  // Must come before the prefix check below, which would also match "zh-Hant" and return the other
  // script.
  if (locale === 'zh-Hant') return locale
  if (locale.startsWith('zh')) return 'zh-Hans'
  // Regional variants match by prefix, so "fr-CA" gives "fr". Any language not handled here, such
  // as "de", falls back to "en".
  return locale.startsWith('fr') ? 'fr' : 'en'
}

function FilterDocsLink() {
  const { t } = useT('autopilots')
  const { getShareableUrl } = useNavigationActions()
  const label = t(($) => $.dialog.event_filter_docs_link_label)
  // The fragment is added after the shareable URL is built, so it stays at the very end of the
  // address.
  const address = `${getShareableUrl(featureDocsHref('autopilots', docsLanguage(useLocale())))}#event-filters`
  return (
    <TooltipHint label={label}>
      <Button
        variant="ghost"
        size="icon-xs"
        nativeButton={false}
        render={<a href={address} target="_blank" rel="noopener noreferrer" aria-label={label} />}
      >
        <BookOpen />
      </Button>
    </TooltipHint>
  )
}

interface RuleFieldsProps {
  rule: EventFilterDraft
  /**
   * Holds the errors of all rules, not just this one. Look entries up by key.
   */
  errors: ResolvedEventFilters['errors']
  /**
   * The new rule must keep its `key`. With another one, React would mount the row anew and the
   * input would lose the focus while the user types.
   */
  onChange: (rule: EventFilterDraft) => void
  onRemove: () => void
}

/**
 * Edits one rule. A change in a condition is turned into a change of the whole rule here, by
 * replacing the entry with the same key, so the section needs to know nothing about conditions.
 */
function RuleFields({ rule, errors, onChange, onRemove }: RuleFieldsProps) {
  const { t } = useT('autopilots')
  // Controls only the button for adding a condition. Conditions that are already in the rule stay
  // visible and can be edited or removed even if this is false.
  const canAddCondition = useConfigStore((state) => state.webhookPayloadConditionsSupported)
  // Generated for each rule, because several rules are on the page at once and fixed ids would
  // link a label or an error to the wrong input.
  const [eventId, actionsId, errorId] = [useId(), useId(), useId()]
  const { key, event, actions, conditions } = rule
  // Passed on as `isInvalid || undefined`, so a correct field has no `aria-invalid` attribute at
  // all. The focus effect of the section searches for the value "true".
  const isInvalid = errors.events.has(key)
  return (
    <div
      role="group"
      aria-label={event.trim() || t(($) => $.dialog.event_filter_new_rule_label)}
      className="flex flex-col gap-3 rounded-card border border-surface-border p-3"
    >
      <div className="flex items-start gap-2">
        <Field className="min-w-0 flex-1">
          <FieldLabel htmlFor={eventId}>{t(($) => $.dialog.event_filter_event_label)}</FieldLabel>
          <Input
            id={eventId}
            value={event}
            spellCheck={false}
            className="font-mono"
            placeholder={t(($) => $.dialog.event_filter_event_placeholder)}
            aria-invalid={isInvalid || undefined}
            aria-describedby={isInvalid ? errorId : undefined}
            onValueChange={(text) => onChange({ ...rule, event: text })}
          />
          {isInvalid && <FieldError id={errorId}>{t(($) => $.dialog.event_filter_error_event_required)}</FieldError>}
        </Field>
        <Field className="min-w-0 flex-1">
          <FieldLabel htmlFor={actionsId}>{t(($) => $.dialog.event_filter_actions_label)}</FieldLabel>
          <Input
            id={actionsId}
            value={actions}
            spellCheck={false}
            placeholder={t(($) => $.dialog.event_filter_actions_placeholder)}
            onValueChange={(text) => onChange({ ...rule, actions: text })}
          />
        </Field>
        <IconButton label={t(($) => $.dialog.event_filter_remove_label)} className="mt-6" onClick={onRemove}>
          <X />
        </IconButton>
      </div>
      {conditions.length > 0 && (
        <>
          <p className="text-caption text-muted-foreground">{t(($) => $.dialog.event_filter_condition_all)}</p>
          {conditions.map((condition) => (
            <ConditionFields
              key={condition.key}
              condition={condition}
              errors={errors}
              onChange={(next) =>
                onChange({
                  ...rule,
                  conditions: conditions.map((other) => (other.key === condition.key ? next : other)),
                })
              }
              onRemove={() =>
                onChange({ ...rule, conditions: conditions.filter((other) => other.key !== condition.key) })
              }
            />
          ))}
        </>
      )}
      {canAddCondition && conditions.length < MAX_CONDITIONS && (
        <Button
          variant="ghost"
          size="xs"
          className="-ml-1.5 w-fit"
          onClick={() => onChange({ ...rule, conditions: [...conditions, newConditionDraft()] })}
        >
          <Plus />
          {t(($) => $.dialog.event_filter_condition_add_label)}
        </Button>
      )}
    </div>
  )
}

interface ConditionFieldsProps {
  condition: ConditionDraft
  errors: ResolvedEventFilters['errors']
  /**
   * Receives a complete condition with its `key` unchanged. `RuleFields` puts it in the place of
   * the old one.
   */
  onChange: (condition: ConditionDraft) => void
  onRemove: () => void
}

/**
 * Edits one condition in a grid of three columns. The path spans two of them, with the remove
 * button in the third, and the operator and value follow in the next row. For "exists", the value
 * and the case setting are hidden and the operator takes both columns.
 */
function ConditionFields({ condition, errors, onChange, onRemove }: ConditionFieldsProps) {
  const { t } = useT('autopilots')
  const [pathErrorId, valueErrorId] = [useId(), useId()]
  // Changing the operator replaces only `op`. The value and the case setting stay in the draft
  // while "exists" hides them, so they are back when the user chooses another operator.
  // `buildCondition` ignores them in the meantime.
  const { key, path, op, value, ignoreCase } = condition
  const pathError = errors.paths.get(key)
  // Never set for "exists", which has no value to check, so no error can be hidden along with the
  // input.
  const valueError = errors.values.get(key)
  // The list of operators also includes a saved one that this version doesn't know.
  const ops = [...new Set<string>([...CONDITION_OPS, op])].map((name) => ({
    value: name,
    label: t(($) => $.dialog.event_filter_condition_ops[name], { defaultValue: name }),
  }))
  return (
    <div
      role="group"
      aria-label={t(($) => $.dialog.event_filter_condition_label)}
      className="grid grid-cols-[minmax(0,2fr)_minmax(0,3fr)_auto] items-start gap-2 border-l-2 border-border pl-3"
    >
      <div className="col-span-2 flex flex-col gap-1">
        <Input
          value={path}
          spellCheck={false}
          className="font-mono"
          aria-label={t(($) => $.dialog.event_filter_condition_path_label)}
          placeholder={t(($) => $.dialog.event_filter_condition_path_placeholder)}
          aria-invalid={pathError !== undefined || undefined}
          aria-describedby={pathError && pathErrorId}
          onValueChange={(text) => onChange({ ...condition, path: text })}
        />
        {pathError && (
          <FieldError id={pathErrorId}>
            {pathError === 'path_required'
              ? t(($) => $.dialog.event_filter_error_path_required)
              : t(($) => $.dialog.event_filter_error_path_invalid, { path: MAX_PATH_LENGTH })}
          </FieldError>
        )}
      </div>
      <IconButton label={t(($) => $.dialog.event_filter_condition_remove_label)} onClick={onRemove}>
        <X />
      </IconButton>
      <Select items={ops} value={op} onValueChange={(next) => next && onChange({ ...condition, op: next })}>
        <SelectTrigger
          aria-label={t(($) => $.dialog.event_filter_condition_op_label)}
          className={op === 'exists' ? 'col-span-2' : undefined}
        >
          <SelectValue />
        </SelectTrigger>
        <SelectContent alignItemWithTrigger={false} />
      </Select>
      {op !== 'exists' && (
        <div className="flex flex-col gap-1">
          <Input
            value={value}
            spellCheck={false}
            className="font-mono"
            aria-label={t(($) => $.dialog.event_filter_condition_value_label)}
            placeholder={
              op === 'in'
                ? t(($) => $.dialog.event_filter_condition_values_placeholder)
                : t(($) => $.dialog.event_filter_condition_value_placeholder)
            }
            aria-invalid={valueError !== undefined || undefined}
            aria-describedby={valueError && valueErrorId}
            onValueChange={(text) => onChange({ ...condition, value: text })}
          />
          {valueError && (
            <FieldError id={valueErrorId}>
              {valueError === 'value_required'
                ? t(($) => $.dialog.event_filter_error_value_required)
                : t(($) => $.dialog.event_filter_error_too_many_values, { values: MAX_VALUES })}
            </FieldError>
          )}
          <Label className="w-fit gap-2 py-1 text-caption font-normal">
            <Checkbox
              checked={ignoreCase}
              onCheckedChange={(checked) => onChange({ ...condition, ignoreCase: checked })}
            />
            {t(($) => $.dialog.event_filter_condition_ignore_case)}
          </Label>
        </div>
      )}
    </div>
  )
}
