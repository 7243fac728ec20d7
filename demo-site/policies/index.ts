/*
 * Keeps what people have answered to the school's policies and tells them which they may still
 * accept or revoke. The answers are one list in the feature's data, with one answer for each
 * person and version: the seed fills it, and a new answer replaces the old. People with the
 * condition policynotagreed start without answers. They lose that condition once all current
 * required versions are accepted, or at once by agreeing to the site policy as a whole.
 */
import type { CorePolicySitePolicy } from '../../src/social/policy/policy.contract.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { onEarlierDay } from '../core/school-time.ts';
import type { Text } from '../core/text.ts';
import { feature, type Call } from '../feature.ts';
import { showRules } from './documents.ts';
import { versions, type Version } from './versions.ts';

interface Answer {
  userid: number;
  versionid: number;
  accepted: boolean;
  time: number;
  /** Who has answered, and why, where it wasn't the person. */
  by?: number;
  note?: Text;
}

interface Data {
  answers: Answer[];
}

export default feature({
  name: 'policies',
  // Required versions are all accepted. The optional one is declined where the id leaves 2 when
  // divided by 3: person 5 has declined, person 4 has accepted, with person 2 answering for them.
  // Version 1 was answered 89 days ago and version 5 85 days ago.
  seed: ({ now, state: { people } }): Data => ({
    answers: people
      .filter(({ condition }) => condition !== 'policynotagreed')
      .flatMap(({ id }) =>
        versions.map(({ versionid, optional }) => ({
          userid: id,
          versionid,
          accepted: !optional || id % 3 !== 2,
          time: onEarlierDay(now, 90 - versionid),
          ...(optional &&
            id === 4 && {
              by: 2,
              note: {
                en: 'Her parents have signed the paper form.',
                id: 'Orang tuanya sudah menandatangani formulir.',
              },
            }),
        })),
      ),
  }),
  since: { tool_policy_get_user_acceptances: '4.0', tool_policy_set_acceptances_status: '4.0' },
  unconditional: [
    'tool_policy_get_user_acceptances',
    'tool_policy_set_acceptances_status',
    'core_user_agree_site_policy',
  ],

  pages: { '/policies/rules.php': showRules },

  functions: {
    tool_policy_get_user_acceptances: (_, call) => ({
      policies: versions.map((version) => recordOf(version, call)),
    }),

    tool_policy_set_acceptances_status: ({ policies }, call) => {
      const { user, data, now } = call;
      for (const { versionid, status } of policies) {
        const version = versions.find((one) => one.versionid === versionid);
        // Refuses a version that is unknown or old, and a no to one that is required.
        if (!version || version.isOld || (!status && !version.optional)) {
          refuse('nopermissions');
        }
        // The earlier answer goes as a whole, with its by and note, so the new one counts as the
        // person's own.
        data.answers = data.answers.filter(
          (answer) => answer.userid !== user.id || answer.versionid !== versionid,
        );
        data.answers.push({ userid: user.id, versionid, accepted: !!status, time: now });
      }
      // Runs after all answers of the call are stored, as several may be needed together. With the
      // present list these are versions 2, 3 and 5.
      const isLeft = versions.some(
        (version) => !version.isOld && !version.optional && !answerTo(version, call)?.accepted,
      );
      // Any other condition stays as it is.
      if (!isLeft && user.condition === 'policynotagreed') {
        user.condition = undefined;
      }
      return { status: true };
    },

    // Clears the condition only; no answers to single versions are stored.
    core_user_agree_site_policy: (_, { user }) => {
      if (user.condition === 'policynotagreed') {
        user.condition = undefined;
      }
      return { status: true };
    },
  },
});

const answerTo = ({ versionid }: Version, { data, user }: Call<Data>) =>
  data.answers.find((answer) => answer.userid === user.id && answer.versionid === versionid);

/**
 * An accepted required version can be neither accepted nor revoked, an accepted optional one only
 * revoked, and an old one neither. The language is that of the present call, since answers don't
 * store one.
 */
function recordOf(version: Version, call: Call<Data>): CorePolicySitePolicy {
  const { site, say, language } = call;
  const { policyid, versionid, name, revision, summary, content, optional, isOld } = version;
  const answer = answerTo(version, call);
  // Falls back to the person themselves when nobody answered for them. It is missing only without
  // an answer, and then the acceptance below doesn't read it.
  const by = answer && site.person(answer.by ?? answer.userid);

  return {
    policyid,
    versionid,
    name: say(name),
    revision: say(revision),
    summary: say(summary),
    content: say(content),
    optional: !!optional,
    agreementstyle: Number(!!version.hasOwnPage),
    status: isOld ? 2 : 1,
    acceptance: answer && {
      status: Number(answer.accepted),
      lang: language,
      timemodified: answer.time,
      usermodified: by!.id,
      modfullname: fullName(by!),
      note: answer.note && say(answer.note),
    },
    canaccept: !isOld && !answer?.accepted,
    canrevoke: !isOld && !!optional && !!answer?.accepted,
  };
}
