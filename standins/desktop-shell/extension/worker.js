// Chromium caches this script in each profile. So it never changes, and the current code is evaluated in it at each start.
Object.assign(globalThis, { isWindowHelper: true })
