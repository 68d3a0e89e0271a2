/*
 * Sends each case through both handlers that the guard installs, and expects the same answer from
 * the request and from the check. The fake session calls a handler as soon as it is set, so the
 * installation alone fills the list of answers. A case that names no frame or address stands for
 * the main frame of the application's own page.
 */
import { expect, it } from 'vitest'
import { installPermissionGuard } from './permissions.ts'

const own = 'app://quorvel/index.html'

it.each([
  { what: 'the microphone', permission: 'media', media: 'audio', isGiven: true },
  { what: 'the camera', permission: 'media', media: 'video', isGiven: false },
  { what: 'the full screen', permission: 'fullscreen', isGiven: true },
  { what: 'the list of fonts', permission: 'local-fonts', isGiven: true },
  { what: 'a server in the local network', permission: 'local-network', isGiven: true },
  { what: 'the place', permission: 'geolocation', isGiven: false },
  { what: 'other programs', permission: 'openExternal', isGiven: false },
  { what: 'the microphone for a frame', permission: 'media', media: 'audio', isMainFrame: false, isGiven: false },
  { what: 'the full screen for another page', permission: 'fullscreen', url: 'https://team.example', isGiven: false },
])('$what: $isGiven', ({ permission, media, isMainFrame = true, url = own, isGiven }) => {
  const answers: boolean[] = []
  const session = {
    setPermissionRequestHandler(ask: (...values: unknown[]) => void) {
      // A request lists its media types in an array, and only for media; a check, further down,
      // names a single type as a string.
      const details = { isMainFrame, requestingUrl: url, ...(media && { mediaTypes: [media] }) }
      ask({}, permission, (given: boolean) => answers.push(given), details)
    },
    setPermissionCheckHandler(check: (...values: unknown[]) => boolean) {
      answers.push(check({}, permission, new URL(url).origin, { isMainFrame, requestingUrl: url, mediaType: media }))
    },
  }
  installPermissionGuard(session as unknown as Electron.Session, own)
  expect(answers).toEqual([isGiven, isGiven])
})
