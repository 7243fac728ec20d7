/*
 * Starts a child process and turns its end into a result. A program that can't be found or ends
 * with a code other than 0 gives `ok: false`, not a rejection, so callers have to look at `ok`.
 */
import { spawn } from 'node:child_process';
import { stripVTControlCharacters } from 'node:util';

export interface CommandResult {
  ok: boolean;
  output: string;
}

/** Runs a program of the project and gathers what it prints. */
export function run(
  command: string,
  values: string[],
  environment: Record<string, string> = {},
): Promise<CommandResult> {
  return new Promise((resolve) => {
    const child = spawn(command, values, {
      env: { ...process.env, ...environment },
      shell: process.platform === 'win32',
    });
    let output = '';
    child.stdout.on('data', (data) => (output += data));
    child.stderr.on('data', (data) => (output += data));
    child.on('error', (error) => resolve({ ok: false, output: error.message }));
    // Unlike "exit", "close" waits until both streams have ended, so no output is missing.
    child.on('close', (code) =>
      resolve({ ok: code === 0, output: stripVTControlCharacters(output).trim() }),
    );
  });
}
