import { randomUUID } from 'node:crypto';

import { html } from '../core/html.ts';
import type { Page, Visit } from '../core/pages.ts';
import { refuse } from '../core/refusal.ts';
import type { Call } from '../feature.ts';
import type { Data, Place } from './places.ts';
import type { Response } from './records.ts';

/** Asks what programs don't know. Whoever does gets a proof, which serves once. */
export function captchaPage({ data, say }: Visit<Data>): Page {
  const proof = randomUUID();
  data.proofs.push(proof);
  data.proofs.splice(0, data.proofs.length - 1000);
  const button = (value: string, text: { en: string; id: string }) =>
    html`<button data-proof="${value}">${say(text)}</button> `;

  return {
    title: { en: 'Which one can swim?', id: 'Mana yang bisa berenang?' },
    body: html`<p>
      ${button('wrong', { en: 'A chair', id: 'Kursi' })}
      ${button(proof, { en: 'A fish', id: 'Ikan' })}
      ${button('wrong', { en: 'A cloud', id: 'Awan' })}
    </p>`,
    script: `document.addEventListener('click', ({ target }) => {
      const captchaAnswer = target.dataset.proof;
      if (captchaAnswer) parent.postMessage({ captchaAnswer }, '*');
    });`,
  };
}

/** Refuses the answers of programs. A proof that the site has taken already counts until the response is completed. */
export function requireProof(
  { items }: Place,
  { answers: former }: Response,
  given: Response['answers'],
  { data }: Call<Data>,
): void {
  for (const { id } of items.filter((item) => item.typ === 'captcha' && given[item.id])) {
    const proof = String(given[id]);
    if (proof !== former[id]) {
      if (!data.proofs.includes(proof)) {
        refuse('incorrectcaptcha', {
          en: 'That wasn’t right. Please answer the last question once more.',
          id: 'Jawabannya kurang tepat. Silakan jawab pertanyaan terakhir sekali lagi.',
        });
      }
      data.proofs = data.proofs.filter((other) => other !== proof);
    }
  }
}
