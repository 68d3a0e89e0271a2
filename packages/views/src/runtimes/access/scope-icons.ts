import type { RuntimeAccessScope } from '@quorvel/core/runtimes/runtime-access.ts'
import { Globe, Lock, Users, type LucideIcon } from 'lucide-react'

/** Icons for the access scopes of a runtime, which determine whose agents may use it. */
export const SCOPE_ICONS: Record<RuntimeAccessScope, LucideIcon> = { private: Lock, public: Globe, members: Users }
