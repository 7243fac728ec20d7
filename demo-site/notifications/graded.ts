/*
 * Words the news of a graded activity in both languages and links it to that activity; an assign
 * module gives mod_assign and assign_notification.
 */
import { say, type Text } from '../core/text.ts';
import type { Module } from '../courses/seed.ts';

/** What people read when an activity of theirs was graded. */
export function gradedNews({ id, modname, course, name }: Module) {
  const text: Text = {
    en: '<p>You can see your grade now.</p>',
    id: '<p>Nilai Anda sudah bisa dilihat.</p>',
  };

  // The recipient is missing here and must be added before notify can use it.
  return {
    subject: { en: `Graded: ${say(name, 'en')}`, id: `Sudah dinilai: ${say(name, 'id')}` },
    text,
    component: `mod_${modname}`,
    name: `${modname}_notification`,
    url: `/mod/${modname}/view.php?id=${id}`,
    courseid: course,
  };
}
