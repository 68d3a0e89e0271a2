export type OnboardingStep = 'welcome' | 'about_you' | 'workspace' | 'runtime'

/** The steps that the rail shows. The welcome comes before them. */
export const ONBOARDING_STEP_ORDER = ['about_you', 'workspace', 'runtime'] as const satisfies OnboardingStep[]

/** Where a step stands in the order. One outside it counts as the first. */
export const stepPosition = (step: OnboardingStep): number =>
  Math.max(
    0,
    ONBOARDING_STEP_ORDER.findIndex((entry) => entry === step),
  )
