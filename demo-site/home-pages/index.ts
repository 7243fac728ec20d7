/*
 * Serves the browser pages for the front page, a course and its modules. A signed-in visitor gets
 * links to the courses they are enrolled in, course pages link to modules, and one handler shows
 * modules of every known type. The handlers read their content from the course data on each
 * request.
 */
import { html, Html } from '../core/html.ts';
import { fullName } from '../core/people.ts';
import { moduleFile, moduleRecord, requireModule, sectionRecords } from '../courses/contents.ts';
import { coursesOf, enrolmentOf, requireCourse } from '../courses/data.ts';
import { signedIn, type Page, type Visit } from '../core/pages.ts';
import { feature, type Call } from '../feature.ts';
import { moduleTypes } from '../courses/module-types.ts';

/** The site's own pages, as people see them in a browser. */
export default feature({
  name: 'home-pages',
  // Nothing is stored for these pages.
  seed: () => ({}),

  pages: {
    '/': home,
    '/my/': home,

    '/course/view.php': signedIn((visit) => {
      // Without an id in the address, get gives null and Number turns that into 0, so
      // requireCourse is asked for course 0.
      const course = requireCourse(visit, Number(visit.query.get('id')));
      // Modules without a url stay out of the list, as there is nothing to link to.
      const sections = sectionRecords(course, visit).map(
        ({ name, summary, contents }) =>
          html`<h2>${name}</h2>
            ${new Html(summary)}
            <ul>
              ${contents.map((module) =>
                'url' in module ? html`<li><a href="${module.url}">${module.name}</a></li>` : '',
              )}
            </ul>`,
      );
      return { title: course.fullname, body: html`${sections}` };
    }),

    ...Object.fromEntries(
      Object.keys(moduleTypes).map((type) => [`/mod/${type}/view.php`, signedIn(showModule)]),
    ),
  },
});

/**
 * Runs without signedIn, so it has to deal with a missing user itself before anything reads user.
 */
function home({ site, user, say }: Visit): Page {
  if (!user) {
    return {
      title: { en: 'Welcome', id: 'Selamat datang' },
      body: html`<p>
        <a class="button" href="${site.url}/login/index.php"
          >${say({ en: 'Sign in', id: 'Masuk' })}</a
        >
      </p>`,
    };
  }
  const mine = coursesOf(site).courses.filter((course) => enrolmentOf(site, user, course.id));
  return {
    title: { en: `Hello, ${fullName(user)}`, id: `Halo, ${fullName(user)}` },
    body: html`<ul>
        ${mine.map(
          ({ id, fullname }) =>
            html`<li><a href="${site.url}/course/view.php?id=${id}">${say(fullname)}</a></li>`,
        )}
      </ul>
      <p>
        <a href="${site.url}/user/login_code.php"
          >${say({ en: 'Login codes for the app', id: 'Kode masuk untuk aplikasi' })}</a
        >
        ·
        <a href="${site.url}/tracker/index.php"
          >${say({ en: 'What people look at', id: 'Yang dilihat orang' })}</a
        >
      </p>`,
  };
}

function showModule(visit: Visit & Call): Page {
  // Number(null) is 0 here too when the id is missing.
  const module = requireModule(visit, ({ id }) => id === Number(visit.query.get('id')));
  const { name, description, contents } = moduleRecord(module, visit);
  const text = moduleFile(module, 'index.html', visit);
  // index.html is already shown as the body, so only the names of the other files are listed below
  // it. A module without contents gets an empty list.
  const links = contents?.filter(({ filename }) => filename !== 'index.html') ?? [];
  return {
    title: name,
    body: html`${new Html(description ?? '')} ${new Html(String(text?.content ?? ''))}
    ${links.map(({ filename }) => html`<p>${filename}</p>`)}`,
  };
}
