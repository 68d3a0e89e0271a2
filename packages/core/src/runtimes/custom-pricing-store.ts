/*
 * Keeps a record of prices by model name. Changes replace the record instead of altering it, and
 * stored entries must pass the schema before they enter the state. `getCustomPricing` reads the
 * current record without subscribing to it.
 */
import { z } from 'zod'
import { createDeviceStore } from '../platform/device-store.ts'

/**
 * Zero is allowed, for a free model; negative numbers aren't.
 */
const dollars = z.number().min(0)
const ModelPricingSchema = z.object({ input: dollars, output: dollars, cacheRead: dollars, cacheWrite: dollars })
/** A model's prices in dollars for a million tokens. */
export type ModelPricing = z.infer<typeof ModelPricingSchema>

interface CustomPricingState {
  pricings: Record<string, ModelPricing>
  setCustomPricing: (model: string, pricing: ModelPricing) => void
  removeCustomPricing: (model: string) => void
}

const STORAGE_KEY = 'quorvel_runtime_custom_pricing'

/**
 * Checks entries one by one, so an invalid one, such as a price of -1, is dropped without losing
 * the others. Without stored data the record is empty.
 */
function readPricings(stored: unknown): CustomPricingState['pricings'] {
  const pricings = (stored as Partial<CustomPricingState> | undefined)?.pricings ?? {}
  return Object.fromEntries(
    Object.entries(pricings).filter(([, pricing]) => ModelPricingSchema.safeParse(pricing).success),
  )
}

/** Prices that the person has entered for models without a known price. Stored on this device. */
export const useCustomPricingStore = createDeviceStore<CustomPricingState>(
  (set) => ({
    pricings: {},
    setCustomPricing: (model, pricing) => set(({ pricings }) => ({ pricings: { ...pricings, [model]: pricing } })),
    removeCustomPricing: (model) =>
      set((state) => {
        // For an unknown model the same object is returned, so the state stays as it is.
        if (!Object.hasOwn(state.pricings, model)) return state
        return { pricings: Object.fromEntries(Object.entries(state.pricings).filter(([name]) => name !== model)) }
      }),
  }),
  {
    name: STORAGE_KEY,
    partialize: ({ pricings }) => ({ pricings }),
    // The functions come from the current state, because only the prices are stored.
    merge: (stored, current) => ({ ...current, pricings: readPricings(stored) }),
  },
)

export function getCustomPricing(model: string): ModelPricing | undefined {
  const { pricings } = useCustomPricingStore.getState()
  // A model named "constructor" would otherwise yield a member that objects inherit.
  return Object.hasOwn(pricings, model) ? pricings[model] : undefined
}
