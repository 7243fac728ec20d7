const SECRET_NAME =
  /^(.*(token|password|passwd|secret|passport|privatekey|accesskey|autologinkey|sesskey)|authorization|cookie|pass|key)$/i;
const HIDDEN = '[hidden]';

/** A copy without tokens, keys and passwords, fit for logs, reports and analytics. */
export function redact<Value>(value: Value): Value {
  return redactValue(value, new WeakSet()) as Value;
}

function redactValue(value: unknown, seen: WeakSet<object>): unknown {
  if (typeof value === 'string') {
    return redactText(value);
  }
  if (typeof value !== 'object' || value === null) {
    return value;
  }
  if (seen.has(value)) {
    return '[circular]';
  }
  seen.add(value);

  if (value instanceof Error) {
    return redactError(value, seen);
  }
  if (Array.isArray(value)) {
    return value.map((item) => redactValue(item, seen));
  }
  const prototype = Object.getPrototypeOf(value);
  if (prototype !== null && prototype !== Object.prototype) {
    // Services, elements and the like may lead anywhere, so only their kind is told.
    return `[${value.constructor?.name ?? 'object'}]`;
  }

  return Object.fromEntries(
    Object.entries(value).map(([name, item]) => [
      name,
      SECRET_NAME.test(name) && item ? HIDDEN : redactValue(item, seen),
    ]),
  );
}

function redactError(error: Error, seen: WeakSet<object>): unknown {
  const { name, message, stack, ...details } = error as Error & Record<string, unknown>;

  return redactValue(
    { ...details, name: name ?? error.name, message, stack: stack ?? error.stack },
    seen,
  );
}

/** Texts hold secrets in addresses, in JSON and as "token=..." of the app's own links. */
function redactText(text: string): string {
  return text
    .replace(/(\/tokenpluginfile\/)[^/?#\s]+/g, `$1${HIDDEN}`)
    .replace(
      /([\w-]*(?:token|password|passwd|secret|passport|accesskey|sesskey|[?&]key)["']?\s*[=:]\s*["']?)(?!\[hidden\])[^&#\s"',;}<>]+/gi,
      `$1${HIDDEN}`,
    )
    .replace(/(Bearer\s+)[\w.~+/=-]+/gi, `$1${HIDDEN}`)
    .replace(/(\/\/[^/@:\s]+:)[^/@\s]+@/g, `$1${HIDDEN}@`);
}
