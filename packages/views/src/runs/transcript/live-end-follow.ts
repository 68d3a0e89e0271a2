/** Following stops when the reader has scrolled this many pixels away from the live end. */
export const RELEASE_DISTANCE = 120

/**
 * Scrolling within this time after a key, wheel or touch event counts as done by the reader, because smooth scrolling
 * goes on for a moment.
 */
export const MOTION_SETTLE_WINDOW_MS = 250

/** Tolerance for scroll offsets, which are rounded to device pixels in each frame. */
const roundingSlack = (amount: number) => 2 + amount * 0.02

export type LiveEndFollow = ReturnType<typeof createLiveEndFollow>

/**
 * Decides whether a growing list follows its live end. It distinguishes scrolling by the reader, which follows a recent input, from movement
 * caused by new or measured content. Distances are pixels from the live end. Input is positive if it leads away from it.
 */
export function createLiveEndFollow(now: () => number = Date.now) {
  let isActive = false
  let isFollowing = true
  let [awayBudget, towardBudget] = [0, 0]
  let lastInputAt = -MOTION_SETTLE_WINDOW_MS
  /** Distance that the reader has scrolled away since following last started. */
  let awayTaken = 0
  let lastDistance = 0
  let [mouseHeld, scrollbarDrag, touchHeld] = [false, false, false]
  /** 1: away from the live end, -1: toward it, 0: no movement. */
  let motionDirection = 0
  let lastMotionAt = -MOTION_SETTLE_WINDOW_MS
  let motionSource: 'touch' | 'input' | undefined
  /** Remaining input distance that further movement in the same direction can use up. */
  let motionCarry = 0

  const isFresh = (since: number) => now() - since < MOTION_SETTLE_WINDOW_MS
  const fitsCarry = (amount: number) => amount <= motionCarry + roundingSlack(motionCarry)
  const mustPin = (distance: number) => isFollowing && !mouseHeld && !scrollbarDrag && !touchHeld && distance > 0

  const endInputFrame = () => {
    awayBudget = towardBudget = 0
  }
  const stopMotion = () => {
    motionDirection = motionCarry = 0
    motionSource = undefined
  }
  const resume = () => {
    isFollowing = true
    awayTaken = 0
    endInputFrame()
    stopMotion()
  }
  /** Records movement by the reader. */
  const attribute = (movement: number, distance: number) => {
    lastMotionAt = now()
    awayTaken = Math.max(0, awayTaken + movement)
    if (movement > 0 && awayTaken > RELEASE_DISTANCE) isFollowing = false
    if (movement < 0 && distance === 0) resume()
  }

  return {
    setActive(active: boolean) {
      isActive = active
    },
    reset() {
      resume()
      lastDistance = 0
      mouseHeld = scrollbarDrag = touchHeld = false
      lastMotionAt = -MOTION_SETTLE_WINDOW_MS
    },
    isFollowing: () => isActive && isFollowing,
    /** Stops following. */
    disengage() {
      if (isActive) isFollowing = false
    },
    input(delta: number) {
      if (!isActive) return
      if (!isFresh(lastInputAt)) endInputFrame()
      lastInputAt = now()
      if (delta > 0) awayBudget += delta
      else towardBudget -= delta
    },
    endInputFrame,
    touchStart() {
      if (isActive) touchHeld = true
    },
    touchEnd() {
      touchHeld = false
    },
    pointerDown(onScroller: boolean) {
      if (!isActive) return
      mouseHeld = true
      if (onScroller) scrollbarDrag = true
    },
    pointerUp() {
      mouseHeld = scrollbarDrag = false
    },
    onAtEdgeChange(atEdge: boolean) {
      if (isActive && atEdge && !isFollowing) resume()
    },
    /** Returns whether to scroll back to the live end. */
    onScroll(distance: number): boolean {
      if (!isActive) return false
      const movement = distance - lastDistance
      lastDistance = distance
      if (scrollbarDrag) {
        if (distance > RELEASE_DISTANCE) isFollowing = false
        return false
      }
      const direction = Math.sign(movement)
      if (direction === 0) return mustPin(distance)
      const amount = Math.abs(movement)
      const budget = direction > 0 ? awayBudget : towardBudget
      const hasInput = isFresh(lastInputAt) && budget > 0
      const spend = (spent: number) => {
        if (direction > 0) awayBudget -= spent
        else towardBudget -= spent
      }

      const isContinued = direction === motionDirection && (touchHeld || isFresh(lastMotionAt))
      if (isContinued) {
        if (hasInput) {
          motionCarry += budget
          spend(budget)
        }
        if (motionSource === 'touch' || fitsCarry(amount)) {
          if (motionSource !== 'touch') motionCarry = Math.max(0, motionCarry - amount)
          attribute(movement, distance)
          return false
        }
      } else if (hasInput) {
        const explained = Math.min(budget, amount)
        spend(explained)
        if (touchHeld || amount - explained <= roundingSlack(explained)) {
          motionDirection = direction
          motionSource = touchHeld ? 'touch' : 'input'
          motionCarry = budget - explained
          attribute(movement, distance)
          return false
        }
      }
      return mustPin(distance)
    },
    /** Call it when the size of the content or view changes. Returns the same as `onScroll`. */
    onResize(distance: number): boolean {
      if (!isActive) return false
      const pins = mustPin(distance)
      // So that the caller's scroll to the live end doesn't count as movement.
      lastDistance = pins ? 0 : distance
      return pins
    },
  }
}
