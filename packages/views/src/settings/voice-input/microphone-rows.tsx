import { useT } from '@quorvel/core/lib/use-t.ts'
import { useVoiceSettingsStore } from '@quorvel/core/voice/voice-settings.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useCallback, useEffect, useEffectEvent, useState } from 'react'
import { openExactMicrophone, voiceInputSupported, watchLevel } from '../../voice/microphone.ts'
import { SettingsRow } from '../blocks/settings-row.tsx'
import { SettingsSelect } from '../blocks/settings-select.tsx'

/** Represents the system's default microphone in the select. No device has this id. */
const SYSTEM_DEVICE = ' '
const SEGMENTS = 16

/** The connected microphones. Their labels are empty until the page has been allowed to open one. */
function useAudioInputs(): { inputs: readonly MediaDeviceInfo[]; refresh: () => void } {
  const [inputs, setInputs] = useState<readonly MediaDeviceInfo[]>([])
  const refresh = useCallback(() => {
    navigator.mediaDevices?.enumerateDevices().then(
      (devices) => setInputs(devices.filter(({ kind, deviceId }) => kind === 'audioinput' && deviceId !== 'default')),
      () => {},
    )
  }, [])
  useEffect(() => {
    refresh()
    const { mediaDevices } = navigator
    mediaDevices?.addEventListener('devicechange', refresh)
    return () => mediaDevices?.removeEventListener('devicechange', refresh)
  }, [refresh])
  return { inputs, refresh }
}

type MicTest = { state: 'off' | 'blocked' } | { state: 'on'; level: number }

/** Measures the microphone's level. Nothing is recorded. */
function useMicTest(deviceId: string | null, onGranted: () => void) {
  const [test, setTest] = useState<MicTest>({ state: 'off' })
  const isOn = test.state === 'on'
  const granted = useEffectEvent(onGranted)
  useEffect(() => {
    if (!isOn) return undefined
    let isOver = false
    let close = () => {}
    openExactMicrophone(deviceId).then(
      (stream) => {
        const stopTracks = () => stream.getTracks().forEach((track) => track.stop())
        if (isOver) {
          stopTracks()
          return
        }
        granted()
        const stopMeter = watchLevel(stream, (level) =>
          setTest((shown) => (shown.state === 'on' ? { state: 'on', level: 0.4 * shown.level + 0.6 * level } : shown)),
        )
        close = () => {
          stopMeter()
          stopTracks()
        }
      },
      () => {
        if (!isOver) setTest({ state: 'blocked' })
      },
    )
    return () => {
      isOver = true
      close()
    }
  }, [isOn, deviceId])
  return {
    test,
    start: () => setTest({ state: 'on', level: 0 }),
    stop: () => setTest({ state: 'off' }),
  }
}

export function MicrophoneRows() {
  const { t } = useT('settings')
  const { deviceId, update } = useVoiceSettingsStore()
  const { inputs, refresh } = useAudioInputs()
  const { test, start, stop } = useMicTest(deviceId, refresh)
  const hasNoNames = inputs.length > 0 && inputs.every(({ label }) => label === '')
  const items = [
    { value: SYSTEM_DEVICE, label: t(($) => $.voice_input.device.default) },
    ...inputs.map((input, index) => ({
      value: input.deviceId,
      label: input.label || t(($) => $.voice_input.device.unnamed, { index: index + 1 }),
    })),
  ]
  const label = t(($) => $.voice_input.device.title)
  const level = test.state === 'on' ? test.level : 0
  return (
    <>
      <SettingsRow
        anchor="voice-device"
        label={label}
        description={hasNoNames ? t(($) => $.voice_input.device.permission_hint) : undefined}
        size="select-wide"
      >
        <SettingsSelect
          label={label}
          items={items}
          value={items.some(({ value }) => value === deviceId) ? deviceId! : SYSTEM_DEVICE}
          onChange={(next) => update({ deviceId: next === SYSTEM_DEVICE ? null : next })}
        />
      </SettingsRow>
      <SettingsRow
        anchor="voice-test"
        label={t(($) => $.voice_input.test.title)}
        description={
          test.state === 'blocked' ? t(($) => $.voice_input.test.blocked) : t(($) => $.voice_input.test.hint)
        }
        size="select-wide"
      >
        <div className="flex items-center gap-3">
          <span aria-hidden className="flex h-3 flex-1 gap-0.5">
            {Array.from({ length: SEGMENTS }, (_, index) => (
              <span
                key={index}
                className={cn(
                  'flex-1 rounded-xs',
                  index / SEGMENTS >= level ? 'bg-muted' : index > 0.8 * SEGMENTS ? 'bg-warning' : 'bg-success',
                )}
              />
            ))}
          </span>
          <Button
            variant="outline"
            size="sm"
            disabled={!voiceInputSupported()}
            onClick={test.state === 'on' ? stop : start}
          >
            {test.state === 'on' ? t(($) => $.voice_input.test.stop) : t(($) => $.voice_input.test.start)}
          </Button>
        </div>
      </SettingsRow>
    </>
  )
}
