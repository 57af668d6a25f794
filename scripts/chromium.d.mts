/**
 * Types chromium.mjs for TypeScript callers; '' means that nothing was found.
 */
export function pathOf(command: string): string
export function findChromium(): string
