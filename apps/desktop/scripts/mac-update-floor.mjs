/**
 * The kernel version of macOS 13, the oldest supported release. Clients compare it with their own kernel version, and
 * skip the update if theirs is older. With the release number "13.0.0", every kernel would be new enough.
 */
export const MAC_UPDATE_MIN_DARWIN_VERSION = '22.0.0'

/**
 * Adds the minimum system version to the update metadata, so that systems on which the release can't start don't
 * download it. Runs before each target is packed.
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
