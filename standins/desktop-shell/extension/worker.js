// A profile keeps running the worker script it saw first, so this file never changes: the code is evaluated into it at each start.
Object.assign(globalThis, { isWindowHelper: true })
