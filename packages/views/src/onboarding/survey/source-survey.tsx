/*
 * Asks a single-choice question in a dialog and stores either the answer or the fact that it was
 * skipped. A list of options produces the cards, and the picked slug and the free text stay in
 * local state until they are submitted. Answering and skipping end in the same save function,
 * which merges the result with the stored questionnaire, sends it and then reports completion. A
 * failed save keeps the dialog and its selection, so the user can try again.
 */
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { saveQuestionnaire, type OnboardingQuestionnaire } from '@quorvel/core/onboarding/questionnaire.ts'
import { mergedQuestionnairePatch } from '@quorvel/core/onboarding/source-backfill.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { DialogDescription, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import { Briefcase, Calendar, CircleQuestionMark, Ellipsis, Globe, Newspaper, Users } from 'lucide-react'
import { useState } from 'react'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { IconOptionCard, IconOtherOptionCard, type OptionIcon } from '../frame/option-cards.tsx'
import { GitHubIcon, GoogleIcon, LinkedInIcon, OpenAIIcon, XIcon, YouTubeIcon } from './brand-marks.tsx'

/** The sizes make up for brand marks that fill their view box more or less than the other icons. */
const OPTIONS: { slug: string; icon: OptionIcon; size?: number; text?: string }[] = [
  { slug: 'friends_colleagues', icon: Users },
  { slug: 'search', icon: GoogleIcon, size: 18 },
  { slug: 'social_x', icon: XIcon, size: 15 },
  { slug: 'social_linkedin', icon: LinkedInIcon, size: 18 },
  { slug: 'social_youtube', icon: YouTubeIcon, size: 18 },
  { slug: 'social_github', icon: GitHubIcon, size: 18 },
  { slug: 'social_other', icon: Globe, text: 'social_misc' },
  { slug: 'blog_newsletter', icon: Newspaper },
  { slug: 'ai_assistant', icon: OpenAIIcon },
  { slug: 'from_work', icon: Briefcase },
  { slug: 'event_conference', icon: Calendar },
  { slug: 'dont_remember', icon: CircleQuestionMark },
  { slug: 'other', icon: Ellipsis },
]

/**
 * The part of the questionnaire that this dialog writes. Each save gives all three fields: an
 * answer has source_skipped false, while a skip has an empty source list and no text.
 */
type Answer = Pick<OnboardingQuestionnaire, 'source' | 'source_other' | 'source_skipped'>

/**
 * onComplete is called after an answer and after a skip, but not when saving fails.
 */
export default function SourceBackfillDialogBody({ onComplete }: { onComplete: () => void }) {
  const { t } = useT('onboarding')
  const showFailure = useFailureToast()
  // Undefined until a card is picked. It holds one slug, which is wrapped in a list when it is
  // saved.
  const [picked, setPicked] = useState<string>()
  const [other, setOther] = useState('')
  // Names the save that is running, so that both buttons can be disabled while just the one that
  // started it shows that it is loading.
  const [saving, setSaving] = useState<'answer' | 'skip'>()
  const isOther = picked === 'other'
  // For 'other' the text must hold more than spaces. Picking 'search' is enough on its own, but
  // 'other' with an empty text is not ready.
  const isReady = !saving && picked !== undefined && (!isOther || other.trim() !== '')

  const save = async (kind: 'answer' | 'skip', answer: Answer) => {
    setSaving(kind)
    try {
      // Read at the time of saving, so the merge starts from the user currently in the store and
      // not from the one at the last render. Without a user it is undefined.
      const stored = useAuthStore.getState().user?.onboarding_questionnaire
      await saveQuestionnaire(mergedQuestionnairePatch(stored, answer))
      // The saving state is not reset after success, which keeps the buttons disabled until the
      // dialog is gone.
      onComplete()
    } catch (error) {
      setSaving(undefined)
      showFailure(
        error,
        t(($) => $.source_backfill.save_failed_toast),
      )
    }
  }
  const submit = () => {
    // The text field of the 'other' card can call this as well, and the disabled button does not
    // cover that path, so readiness is checked again here. Picking 'search' saves the list
    // ['search'] with a null text; 'other' saves ['other'] with the text as typed.
    if (isReady) void save('answer', { source: [picked], source_other: isOther ? other : null, source_skipped: false })
  }
  const question = t(($) => $.questions.source.question)
  return (
    <>
      <div className="flex flex-col gap-5 overflow-y-auto p-6">
        <header>
          <p className="text-micro tracking-wide text-muted-foreground uppercase">
            {t(($) => $.source_backfill.eyebrow)}
          </p>
          <DialogTitle className="mt-1 text-display-sm text-balance">{question}</DialogTitle>
          <DialogDescription className="mt-1">{t(($) => $.source_backfill.lede)}</DialogDescription>
        </header>
        <div role="radiogroup" aria-label={question} className="grid gap-2 sm:grid-cols-2 [&>*]:w-full">
          {OPTIONS.map(({ slug, icon, size, text = slug }) => {
            // The translation key defaults to the slug. Just 'social_other' differs, and reads its
            // label from 'social_misc'.
            const option = {
              icon,
              iconSize: size,
              label: t(($) => $.questions.source[text]),
              selected: slug === picked,
              onSelect: () => {
                setPicked(slug)
                // Drops text that was typed for 'other', so it does not come back when the user
                // returns to that card.
                setOther('')
              },
            }
            return slug === 'other' ? (
              <IconOtherOptionCard
                key={slug}
                {...option}
                otherValue={other}
                onOtherChange={setOther}
                onConfirm={submit}
                placeholder={t(($) => $.questions.source.other_placeholder)}
              />
            ) : (
              <IconOptionCard key={slug} {...option} />
            )
          })}
        </div>
      </div>
      <footer className="flex items-center gap-2 border-t bg-surface-sunken px-6 py-3">
        <p aria-live="polite" className="mr-auto text-caption text-muted-foreground">
          {t(($) => $.step_question.hint_pick)}
        </p>
        <Button
          variant="secondary"
          disabled={saving !== undefined}
          loading={saving === 'skip'}
          onClick={() => void save('skip', { source: [], source_other: null, source_skipped: true })}
        >
          {t(($) => $.common.skip)}
        </Button>
        <Button disabled={!isReady} loading={saving === 'answer'} onClick={submit}>
          {t(($) => $.source_backfill.submit)}
        </Button>
      </footer>
    </>
  )
}
