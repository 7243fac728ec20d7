/** How long people need to see what their tap has changed, in milliseconds. */
const TO_SEE = 500;

/**
 * Two quick taps on a switch are one: whoever taps again that soon hasn't seen yet what the first tap has changed. Each
 * switch has one of its own.
 */
export class QuickTaps {
  private changedAt = -Infinity;

  /** The switch shows what was chosen. */
  noteChange(): void {
    this.changedAt = performance.now();
  }

  /** Whether the tap still belongs to the one before. */
  isRepeated(tap: Event): boolean {
    const { detail, pointerType } = tap as PointerEvent;
    // How quick a double click is, people have set themselves. Screens don't count taps.
    return detail > 1 || (pointerType !== 'mouse' && performance.now() - this.changedAt < TO_SEE);
  }
}
