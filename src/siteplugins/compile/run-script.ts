/**
 * Runs the script of a plug-in as the body of a function, and answers what it returns. Nothing but what the site of the
 * current account has answered may come here.
 */
export function runScript(javascript: string, self: object): unknown {
  return new Function(javascript).call(self);
}
