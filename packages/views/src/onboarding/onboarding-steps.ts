export type OnboardingStep = 'welcome' | 'about_you' | 'workspace' | 'runtime'

/** The steps shown in the progress rail. "welcome" comes before them. */
export const ONBOARDING_STEP_ORDER = ['about_you', 'workspace', 'runtime'] as const satisfies OnboardingStep[]

/** Index in `ONBOARDING_STEP_ORDER`. A step that is not in it counts as the first. */
export const stepPosition = (step: OnboardingStep): number =>
  Math.max(
    0,
    ONBOARDING_STEP_ORDER.findIndex((entry) => entry === step),
  )
