/** A typed text without the empty lines around it. The indent of its first line stays. */
export const trimLines = (text: string): string => text.replace(/^\s*\n/, '').trimEnd();
