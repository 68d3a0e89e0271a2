/*
 * Shows a notice above the usage figures and, in a dialog, a form with four prices for each model
 * that has no price or a custom one. The custom pricing store holds the saved prices, while the
 * form keeps what is typed as text until it is submitted. Saving parses each model's texts and
 * then sets its prices, removes them or leaves them as they were. Because the bar subscribes to
 * the store, a saved or removed price makes it collect the unpriced models again.
 */
import { byCodeUnits } from '@quorvel/core/lib/by-code-units.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useCustomPricingStore, type ModelPricing } from '@quorvel/core/runtimes/custom-pricing-store.ts'
import { collectUnmappedModels, type UsageRow } from '@quorvel/core/usage/usage-cost.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Dialog, DialogContent } from '@quorvel/ui/components/dialog.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Input } from '@quorvel/ui/components/input.tsx'
import { Notice } from '@quorvel/ui/components/notice.tsx'
import { TriangleAlert, X } from 'lucide-react'
import { useId, useMemo, useState } from 'react'
import { DialogForm } from '../../modals/dialog-form.tsx'

/** Lets the user enter prices for models without a known price. Hidden if there are neither such models nor custom prices. */
export function CustomPricingBar({ usage }: { usage: readonly UsageRow[] }) {
  const { t } = useT('runtimes')
  // This subscription also drives the memo below, as a price change leaves `usage` the same but
  // can change which models lack a price.
  const pricings = useCustomPricingStore((state) => state.pricings)
  // oxlint-disable-next-line react/memo-dependencies, react-hooks/exhaustive-deps -- the own prices are read inside
  const unmapped = useMemo(() => collectUnmappedModels(usage), [usage, pricings])
  const [isOpen, setOpen] = useState(false)
  // `isOpen` keeps the bar mounted while the dialog is open. Without it, removing the last custom
  // price in the form could leave both lists empty and make the dialog vanish under the user.
  if (unmapped.length === 0 && Object.keys(pricings).length === 0 && !isOpen) return null
  const hasUnmapped = unmapped.length > 0
  return (
    <>
      <Notice
        {...(hasUnmapped && { role: 'alert', tone: 'warning', icon: <TriangleAlert /> })}
        action={
          <Button variant="outline" size="sm" onClick={() => setOpen(true)}>
            {hasUnmapped ? t(($) => $.usage.custom_pricing.open_button) : t(($) => $.usage.custom_pricing.edit_button)}
          </Button>
        }
      >
        {hasUnmapped ? (
          <>
            {t(($) => $.usage.unmapped_notice, { count: unmapped.length })}
            <div className="truncate font-mono text-caption text-muted-foreground">{unmapped.join(', ')}</div>
          </>
        ) : (
          t(($) => $.usage.custom_pricing.active_notice)
        )}
      </Notice>
      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent className="max-h-[calc(100%-2rem)] sm:max-w-xl">
          <PriceForm unmappedModels={unmapped} onClose={() => setOpen(false)} />
        </DialogContent>
      </Dialog>
    </>
  )
}

/**
 * The order matters, because `parseRow` takes the four parsed numbers apart by position. It is
 * also the order of the inputs on screen.
 */
const FIELDS = ['input', 'output', 'cacheRead', 'cacheWrite'] as const
type Field = (typeof FIELDS)[number]
const LABEL_KEYS = {
  input: 'field_input',
  output: 'field_output',
  cacheRead: 'field_cache_read',
  cacheWrite: 'field_cache_write',
} as const

type RowTexts = Record<Field, string>
/**
 * Shared by all blank rows, so it must not be mutated. The updates below spread it into a new
 * object instead.
 */
const noTexts: RowTexts = { input: '', output: '', cacheRead: '', cacheWrite: '' }
/** Stored for a field with invalid text, because a number input reports that as an empty value, which would mean 0. */
const UNREADABLE = 'unreadable'

/**
 * A stored price of 0 becomes the text "0" and not an empty one. That keeps a model that is
 * deliberately free apart from a blank row, which `save` treats as a removal.
 */
const textsOf = (pricing: ModelPricing | undefined): RowTexts =>
  pricing
    ? {
        input: String(pricing.input),
        output: String(pricing.output),
        cacheRead: String(pricing.cacheRead),
        cacheWrite: String(pricing.cacheWrite),
      }
    : noTexts

/** Parses the four prices of a model. An empty field means 0. Returns undefined if any of them is invalid. */
export function parseRow(texts: RowTexts): ModelPricing | undefined {
  // `Number('')` is 0, which gives empty fields their meaning, and `Number('unreadable')` is NaN,
  // which fails the check below. The texts "3", "", "", "" give 3, 0, 0, 0.
  const [input, output, cacheRead, cacheWrite] = FIELDS.map((field) => Number(texts[field].trim()))
  const prices = { input, output, cacheRead, cacheWrite } as ModelPricing
  // One bad field rejects the whole row, so a model never gets a mix of new and skipped prices.
  // "-1" fails the lower bound, and "1e999" fails because it parses to Infinity.
  return Object.values(prices).every((price) => Number.isFinite(price) && price >= 0) ? prices : undefined
}

function PriceForm({ unmappedModels, onClose }: { unmappedModels: readonly string[]; onClose: () => void }) {
  const { t } = useT('runtimes')
  const { pricings, setCustomPricing, removeCustomPricing } = useCustomPricingStore()
  // The set keeps a model that is in both lists from appearing twice, which would also give two
  // fieldsets the same React key. Sorting gives an order that doesn't depend on which list a model
  // came from.
  const keys = [...new Set([...unmappedModels, ...Object.keys(pricings)])].toSorted(byCodeUnits)
  // Set once per model, so that a refetch with new models doesn't overwrite prices that the user is typing.
  const [texts, setTexts] = useState<Record<string, RowTexts>>({})
  // `Object.hasOwn` ignores inherited names, so a model called "constructor" would still count as
  // new.
  const added = keys.filter((key) => !Object.hasOwn(texts, key))
  // Setting state during render makes React render again before it shows anything. The condition
  // ends this, since the next render finds a text row for each key. Models with saved prices start
  // with those, the others blank.
  if (added.length > 0) setTexts({ ...texts, ...Object.fromEntries(added.map((key) => [key, textsOf(pricings[key])])) })

  // Each model is handled on its own, so an invalid row keeps its saved prices while the valid
  // ones around it are stored.
  function save() {
    for (const key of keys) {
      const row = texts[key] ?? noTexts
      const prices = parseRow(row)
      // The blank check must come before the one for valid prices. `parseRow` turns four empty
      // fields into four zeros, so a cleared model would otherwise be stored as free instead of
      // losing its custom prices.
      if (FIELDS.every((field) => row[field].trim() === '')) removeCustomPricing(key)
      else if (prices) setCustomPricing(key, prices)
    }
    onClose()
  }

  return (
    <DialogForm
      title={t(($) => $.usage.custom_pricing.title)}
      description={t(($) => $.usage.custom_pricing.description)}
      cancelLabel={t(($) => $.usage.custom_pricing.cancel)}
      submitLabel={t(($) => $.usage.custom_pricing.save)}
      isBusy={false}
      onCancel={onClose}
      onSubmit={save}
    >
      <div className="-m-1 flex min-h-0 flex-col gap-4 overflow-y-auto p-1">
        {keys.length === 0 && <p className="text-muted-foreground">{t(($) => $.usage.custom_pricing.empty)}</p>}
        {keys.map((key) => (
          <fieldset key={key} className="min-w-0">
            <legend className="flex h-7 w-full items-center gap-2">
              <span className="min-w-0 flex-1 truncate font-mono text-label font-normal">{key}</span>
              {Object.hasOwn(pricings, key) && (
                <IconButton
                  size="icon-xs"
                  label={t(($) => $.usage.custom_pricing.remove_aria)}
                  onClick={() => {
                    // The removal reaches the store at once, without waiting for the submit, and
                    // cancelling doesn't undo it. The texts must be blanked as well: if the model
                    // stays listed as unpriced, `save` would write the old prices back.
                    removeCustomPricing(key)
                    setTexts((held) => ({ ...held, [key]: noTexts }))
                  }}
                >
                  <X />
                </IconButton>
              )}
            </legend>
            <div className="grid grid-cols-2 gap-2 sm:grid-cols-4">
              {FIELDS.map((field) => (
                <PriceField
                  key={field}
                  label={t(($) => $.usage.custom_pricing[LABEL_KEYS[field]])}
                  value={texts[key]?.[field] ?? ''}
                  onChange={(text) =>
                    setTexts((held) => ({ ...held, [key]: { ...(held[key] ?? noTexts), [field]: text } }))
                  }
                />
              ))}
            </div>
          </fieldset>
        ))}
        {keys.length > 0 && (
          <p className="text-caption text-muted-foreground">{t(($) => $.usage.custom_pricing.unit_hint)}</p>
        )}
      </div>
    </DialogForm>
  )
}

interface PriceFieldProps {
  label: string
  value: string
  onChange: (text: string) => void
}

function PriceField({ label, value, onChange }: PriceFieldProps) {
  // The same labels repeat for each model, so the link between label and input needs an id that is
  // unique on the page.
  const id = useId()
  return (
    <div className="flex flex-col gap-1">
      <label htmlFor={id} className="text-caption text-muted-foreground">
        {label}
      </label>
      <Input
        id={id}
        type="number"
        inputMode="decimal"
        min={0}
        step={0.01}
        placeholder="0.00"
        className="tabular-nums"
        value={value === UNREADABLE ? '' : value}
        // React reports no `change` for a lone "-" in an empty field, because the field's value stays empty.
        onInput={({ currentTarget: { validity, value: text } }) => onChange(validity.badInput ? UNREADABLE : text)}
      />
    </div>
  )
}
