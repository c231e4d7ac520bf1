/** Runs once what the app has just drawn is on the screen, so as not to hold up the frame that the user awaits. */
export function afterPaint(run: () => void): void {
  // A timer that is set in a frame's callback runs after that frame has been painted.
  requestAnimationFrame(() => setTimeout(run))
}
