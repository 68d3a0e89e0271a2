import type { RuntimeAccessScope } from '@quorvel/core/runtimes/runtime-access.ts'
import { Globe, Lock, Users, type LucideIcon } from 'lucide-react'

/** Whose agents may run on a runtime. */
export const SCOPE_ICONS: Record<RuntimeAccessScope, LucideIcon> = { private: Lock, public: Globe, members: Users }
