/*
 * Shows an exercise as a page of its own, from the same script, styles and content as its package.
 * The exercise is found by the file name at the end of the url parameter, wherever that file lies.
 */
import { html, Html } from '../core/html.ts';
import type { Page, Visit } from '../core/pages.ts';
import { refuse } from '../core/refusal.ts';
import { exercises } from './exercises.ts';
import { contentOf, readPart } from './package.ts';

/** The site's own player, for apps and pages that can't play a content by themselves. What people do here is practice. */
export function playerPage({ query }: Visit): Page {
  const [, name, language] = /(\w+)-(en|id)\.h5p$/.exec(query.get('url') ?? '') ?? [];
  const exercise = exercises.find((entry) => entry.name === name) ?? refuse('invalidrecord');
  const content = JSON.stringify(contentOf(exercise, language as 'en' | 'id'));

  // H5P must exist before the exercise script runs, and the script before the constructor is
  // called. Its trigger does nothing, so no statement leaves this page. Writing < as an escape
  // keeps a closing script tag in a text from ending the script early.
  return {
    title: exercise.title,
    body: html`<style>
        body { padding: 0; }
        header, h1 { display: none; }
        ${new Html(readPart('exercise.css'))}
      </style>
      <div id="content"></div>`,
    script: `
      window.H5P = {
        EventDispatcher: class {
          trigger() {}
          createXAPIEventTemplate() { return { data: { statement: {} } }; }
        },
      };
      ${readPart('exercise.js')}
      new H5P.Exercise(${content.replaceAll('<', '\\u003c')}, 1).attach([document.getElementById('content')]);`,
  };
}
