import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useLayoutEffect, useRef, useState } from 'react'
import { UnsupportedFallback } from './stage-parts.tsx'

interface MediaPlayerProps {
  kind: 'video' | 'audio'
  url: string
  title: string
  /** Requests a new URL if the current one has expired. Resolves to whether it had. */
  refreshIfExpired: () => Promise<boolean>
}

interface Playback {
  position: number
  paused: boolean
  rate: number
}

const playbackOf = ({ currentTime, paused, playbackRate }: HTMLMediaElement): Playback => ({
  position: currentTime,
  paused,
  rate: playbackRate,
})

/**
 * Plays an audio or video file. When `url` changes, playback continues at the same position. Use a separate instance
 * for each file.
 */
export function MediaPlayer({ kind, url, title, refreshIfExpired }: MediaPlayerProps) {
  const { t } = useT('editor')
  const player = useRef<HTMLVideoElement & HTMLAudioElement>(null)
  /** The playback state at the time of a loading error. The media element itself loses it. */
  const interrupted = useRef<Playback>(undefined)
  const [failedUrl, setFailedUrl] = useState<string>()
  const latestUrl = useLatest(url)

  useLayoutEffect(() => {
    const element = player.current
    if (!element || element.getAttribute('src') === url) return undefined
    const isFirst = !element.hasAttribute('src') && !interrupted.current
    const { position, paused, rate } = interrupted.current ?? playbackOf(element)
    interrupted.current = undefined
    element.src = url
    if (isFirst) return undefined
    const resume = () => {
      element.currentTime = position
      element.playbackRate = rate
      // The browser may refuse to play without a user action. The user can then press the play button.
      if (!paused) element.play().catch(() => {})
    }
    element.addEventListener('loadedmetadata', resume, { once: true })
    return () => element.removeEventListener('loadedmetadata', resume)
  }, [url])

  const onError = async () => {
    const element = player.current
    if (!element) return
    interrupted.current ??= playbackOf(element)
    const failed = url
    if (!(await refreshIfExpired()) && latestUrl.current === failed) setFailedUrl(failed)
  }

  if (failedUrl === url) return <UnsupportedFallback message={t(($) => $.attachment.preview_failed)} />
  const props = { ref: player, title, 'aria-label': title, controls: true, onError: () => void onError() }
  return kind === 'video' ? (
    // oxlint-disable-next-line jsx-a11y/media-has-caption -- uploaded files bring their own, if any
    <video {...props} playsInline className="size-full object-contain outline-none" />
  ) : (
    <div className="flex size-full items-center justify-center p-6">
      {/* oxlint-disable-next-line jsx-a11y/media-has-caption */}
      <audio {...props} className="w-full max-w-120" />
    </div>
  )
}
