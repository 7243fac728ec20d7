import { redact } from '@/services/util/redact';
import en from './lang/en.json';
import id from './lang/id.json';

type NoticeText = keyof typeof en;

const TEXTS: Record<string, Record<NoticeText, string>> = { en, id };

/** Notices may be needed before the app has found its language. */
export function guessLanguage(): void {
  const codes = navigator.languages.map((locale) => locale.split('-')[0]);
  document.documentElement.lang = codes.find((code) => code in TEXTS) ?? 'id';
}

export interface Notice {
  title: NoticeText;
  text: NoticeText;
  action?: { label: NoticeText; run(): void };
  /** For people who help: folded, as it was reported. */
  details?: string;
}

/**
 * Covers the page with a notice that people can't close. It needs neither the framework nor the app's texts, and leaves
 * what lies below as it is: the answered function gives the page back, with its focus.
 */
export function showNotice({ title, text, action, details }: Notice): () => void {
  const texts = TEXTS[document.documentElement.lang] ?? en;
  const dialog = element('dialog', { className: 'notice', ariaLabel: texts[title] });
  dialog.append(
    element('img', { src: 'assets/img/logo.svg', alt: '' }),
    element('h1', { textContent: texts[title] }),
    element('p', { textContent: texts[text] }),
  );
  if (action) {
    const button = element('button', { type: 'button', textContent: texts[action.label] });
    button.onclick = () => {
      button.disabled = true;
      action.run();
    };
    dialog.append(button);
  }
  if (details) {
    const folded = element('details');
    folded.append(
      element('summary', { textContent: texts['core.start.details'] }),
      element('pre', { textContent: redact(details) }),
    );
    dialog.append(folded);
  }

  // Browsers let the Escape key and the phone's back button close a dialog in the end, whatever one does.
  dialog.oncancel = (event) => event.preventDefault();
  dialog.onclose = () => dialog.isConnected && dialog.showModal();
  document.body.append(dialog);
  dialog.showModal();

  return () => {
    dialog.onclose = null;
    dialog.close();
    dialog.remove();
  };
}

function element<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  properties: Partial<HTMLElementTagNameMap[Name]> = {},
): HTMLElementTagNameMap[Name] {
  return Object.assign(document.createElement(name), properties);
}
