import { createHmac } from 'node:crypto';
import { html } from '../core/html.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { DemoSite } from '../core/site.ts';
import { noteView, requireActivity } from '../courses/activities.ts';
import { markup } from '../courses/contents.ts';
import { coursesOf, requireCourse } from '../courses/data.ts';
import { feature } from '../feature.ts';

const lifetime = 300;

/** External tools, and one of them: a page that shows what it was sent. */
export default feature({
  name: 'tools',
  seed: () => ({}),

  functions: {
    mod_lti_get_tools_by_courses: ({ courseids }, call) => {
      courseids.forEach((id) => requireCourse(call, id));
      const tools = coursesOf(call.site).modules.filter(
        ({ modname, course, hidden }) => modname === 'lti' && courseids.includes(course) && !hidden,
      );
      return {
        tools: tools.map((module) => ({
          id: module.instance,
          cmid: module.id,
          name: call.say(module.name),
          intro: markup(module.description, module.course, call),
        })),
      };
    },

    mod_lti_get_launch_data: ({ toolid }, call) => {
      const { site, user, now } = call;
      const module = requireActivity(call, 'lti', { instance: toolid });
      const fields: Record<string, string> = {
        user_id: String(user.id),
        lis_person_name_full: fullName(user),
        resource_link_title: call.say(module.name),
        timestamp: String(now),
      };
      fields.signature = sign(site, fields);
      return {
        endpoint: `${site.url}/practice-room`,
        parameters: Object.entries(fields).map(([name, value]) => ({ name, value })),
      };
    },

    mod_lti_view_tool: ({ toolid }, call) =>
      noteView(call, requireActivity(call, 'lti', { instance: toolid })),
  },

  pages: {
    '/practice-room': ({ site, form, now }) => {
      const { signature, ...fields } = Object.fromEntries(
        [...(form ?? [])].map(([name, value]) => [name, String(value)]),
      );
      const isFresh = Math.abs(now - Number(fields.timestamp)) < lifetime;
      if (!isFresh || signature !== sign(site, fields)) {
        refuse('nopermissions');
      }
      return {
        title: { en: 'Practice room', id: 'Ruang latihan' },
        body: html`<dl>
          ${Object.entries(fields).map(
            ([name, value]) =>
              html`<dt>${name}</dt>
                <dd>${value}</dd>`,
          )}
        </dl>`,
      };
    },
  },
});

function sign(site: DemoSite, fields: Record<string, string>): string {
  return createHmac('sha256', site.state.fileSecret)
    .update(`lti ${JSON.stringify(Object.entries(fields).sort())}`)
    .digest('hex');
}
