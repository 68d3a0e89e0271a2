/**
 * The kernel of macOS 13. Clients compare it with their own kernel and skip the update when theirs is older; the marketing version
 * "13.0.0" would let kernel 21 pass.
 */
export const MAC_UPDATE_MIN_DARWIN_VERSION = '22.0.0'

/**
 * Runs before each target is packed. Systems on which a release can't start must never download it.
 * @param {{ electronPlatformName: string, packager: { platformSpecificBuildOptions?: unknown, config?: { releaseInfo?: object | null } } }} context
 */
export default function applyMacUpdateFloor({ electronPlatformName, packager }) {
  if (electronPlatformName !== 'darwin') return
  const options = packager.platformSpecificBuildOptions
  if (typeof options !== 'object' || options === null)
    throw new Error(
      'Could not write minimumSystemVersion into the update metadata for macOS: there are no build options',
    )
  // The packager copies the release information of the platform into its metadata files, and that of all platforms only
  // if the platform has none of its own. So the general one, such as the release notes, is copied here.
  const held = /** @type {{ releaseInfo?: object }} */ (options)
  held.releaseInfo = {
    ...(held.releaseInfo ?? packager.config?.releaseInfo),
    minimumSystemVersion: MAC_UPDATE_MIN_DARWIN_VERSION,
  }
}
