/*
 * Draws three still pictures of chat: a scheduled wake-up, a message typed while an agent is
 * working, and a chat window beside a QR code to scan. Readable words come from the translations
 * or the samples, while message bodies are `TextLine` bars whose numbers are widths in pixels. The
 * pictures take no props, because `HeroFrame` renders them without any, and `heroes.ts` picks them
 * by their export names.
 */
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { AlarmClock, ArrowUp, MessageCircle, Paperclip } from 'lucide-react'
import { QRCodeSVG } from 'qrcode.react'
import { AgentHead, Surface, TextLine } from './pieces.tsx'
import { SAMPLE, WAKEUP_TITLE, WECHAT_BUBBLE, WECHAT_GREEN } from './samples.ts'

/**
 * With Tailwind's default spacing the surface starts 16px down and is 240px tall, but `HeroFrame`
 * is 176px high. Just the upper 160px of it can be seen, so whatever matters has to stay there.
 */
export function ChatWakeupArt() {
  const { t } = useT('chat')
  // With `numeric: 'auto'` one day ahead reads "tomorrow" in English, where the default would read
  // "in 1 day". The result is inserted into a translated sentence, so it has to be formatted for
  // the user's locale too.
  const tomorrow = new Intl.RelativeTimeFormat(useLocale(), { numeric: 'auto' }).format(1, 'day')
  return (
    <Surface className="top-4 left-6 h-60 w-[420px] p-3">
      <AgentHead name={SAMPLE.agent} />
      <div className="mt-1 pl-6">
        <TextLine words={[46, 28, 60, 34]} />
        <TextLine words={[38, 52]} />
        <div className="mt-1.5 flex w-64 items-center gap-2.5 rounded-[8px] border px-2.5 py-1.5">
          <AlarmClock size={16} className="flex-none text-brand" />
          <span className="min-w-0">
            <span className="block truncate font-medium">{t(($) => $.wakeup.card, { title: WAKEUP_TITLE })}</span>
            <span className="block truncate text-muted-foreground">
              {t(($) => $.wakeup.ends, { relative: tomorrow })}
            </span>
          </span>
        </div>
      </div>
      <div className="mt-2.5 flex w-[320px] items-center gap-2 text-muted-foreground">
        <span className="h-px flex-1 bg-border" />
        <AlarmClock size={12} />
        <span className="truncate">
          {t(($) => $.wakeup.divider.condition)} · {WAKEUP_TITLE}
        </span>
        <span className="h-px flex-1 bg-border" />
      </div>
    </Surface>
  )
}

/**
 * The second surface overlaps the first: it spans 96px to 352px from the left, and the first spans
 * 20px to 276px. Its `z-10` keeps it in front. It ends at 84 + 96 = 180px, so the frame cuts off
 * its last 4px.
 */
export function ChatSteeringArt() {
  const { t } = useT('chat')
  // The label of the message box belongs to another namespace than the status text, hence a second
  // translator under its own name.
  const { t: ofIssues } = useT('issues')
  return (
    <>
      <Surface className="top-5 left-5 h-60 w-64 p-3">
        <AgentHead name={SAMPLE.agent}>
          <span className="ml-auto flex min-w-0 items-center gap-1.5 text-muted-foreground">
            <span className="size-1.5 flex-none rounded-full bg-brand" />
            <span className="truncate">{t(($) => $.status_pill.tools.making_edits)}</span>
          </span>
        </AgentHead>
        <div className="mt-1 pl-6">
          <TextLine words={[42, 26, 54]} />
        </div>
      </Surface>
      <Surface className="top-21 left-24 z-10 h-24 w-64 border-brand p-2.5">
        <span className="text-brand">{ofIssues(($) => $.comment.recipient_steer)}</span>
        <span className="flex items-center">
          <TextLine words={[30, 46, 22, 38]} />
          <span className="ml-0.5 h-4 w-px bg-foreground" />
        </span>
        <span className="mt-1 flex items-center justify-between">
          <Paperclip size={14} className="text-muted-foreground" />
          <span className="flex size-6 items-center justify-center rounded-[6px] bg-primary text-primary-foreground">
            <ArrowUp size={14} />
          </span>
        </span>
      </Surface>
    </>
  )
}

/**
 * The surfaces stand side by side: the first ends at 20 + 144 = 164px and the second starts at
 * 176px. The QR code sits on a fixed white square, 80px around a code of 64px, which leaves a
 * light margin of 8px that it keeps in a dark theme as well.
 */
export function WeixinArt() {
  const { t } = useT('settings')
  return (
    <>
      <Surface className="top-4 left-5 flex h-60 w-36 flex-col items-center gap-1.5 p-2.5 text-center">
        <span className="font-medium">{t(($) => $.channels.connect_title)}</span>
        <span className="flex size-20 items-center justify-center rounded-[8px] bg-white">
          <QRCodeSVG value="https://quorvel.example" size={64} />
        </span>
        <span className="text-muted-foreground">{t(($) => $.weixin.scan_hint)}</span>
      </Surface>
      <Surface className="top-4 left-44 h-60 w-72">
        <span className="flex h-8 items-center gap-2 border-b px-3 font-medium">
          <MessageCircle size={14} color={WECHAT_GREEN} fill={WECHAT_GREEN} />
          {SAMPLE.agent}
        </span>
        <div className="flex w-48 flex-col gap-2 p-3">
          <span className="ml-auto rounded-[6px] px-1.5" style={{ backgroundColor: WECHAT_BUBBLE }}>
            <TextLine words={[34, 22, 30]} />
          </span>
          <span className="mr-auto flex flex-col rounded-[6px] bg-muted px-1.5">
            <TextLine words={[28, 40, 24]} />
            <TextLine words={[46, 18]} />
          </span>
          <span className="mr-auto flex items-center gap-1 rounded-[6px] bg-muted px-1.5">
            <Paperclip size={12} className="text-muted-foreground" />
            <TextLine words={[52]} />
          </span>
        </div>
      </Surface>
    </>
  )
}
