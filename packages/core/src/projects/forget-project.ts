// placeholder: the places used last, and how the issues of each project were shown
/** Drops what this device remembers of a project that is gone. */
export function forgetProject(_ws: string, _projectId: string): void {}
